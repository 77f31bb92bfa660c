// The Kelmir parts that the player owns.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/kelmir/kelmir_types.h"

#include <optional>
#include <vector>

enum class StatType : int32_t;

struct KelmirData
{
    struct Kelmir
    {
        static constexpr size_t kMostAbilities = 3;

        struct ExtraAbility
        {
            StatType m{};
            int l = 0; // worth l + 1 points
            RECORD(m, l);

            float GetValue() const;
        };

        int64_t id = 0;
        KelmirType t{};
        KelmirGrade g{};
        int l = 0;    // enhancement: more ability points, up to a cap by grade
        StatType m{}; // main stat
        int a_l = 0;  // level of the main stat: the account's when the part was made
        int r = 0;    // sub-stat roll, 1 to 4
        std::vector<ExtraAbility> l_e;
        RECORD(id, t, g, l, m, a_l, r, l_e);

        void Check(int accountLv); // rolls what is unset
        void CheckExtraAbility();  // adds abilities or levels up to the points the part may have; takes none away
        void LvUp();
        void Reroll();
        void Reroll(const Kelmir& toCopy) { l_e = toCopy.l_e; }
        float GetMainStatValue() const;
    };

    int64_t seq = 0;             // the next part's id
    std::vector<Kelmir> l_h3;    // newest first
    std::vector<int64_t> l_lock; // ids of those that are not sold
    RECORD(seq, l_h3, l_lock);

    static KelmirData& info();

    std::optional<int64_t> Check(); // the starter part's id when it had to be made
    Kelmir& AddKelmir(KelmirType t, KelmirGrade g, int accountLv);
    void RemoveKelmir(const std::vector<int64_t>& ids);
    Kelmir* GetKelmir(int64_t id) { return FindEntry(l_h3, id, &Kelmir::id); }
    const Kelmir* GetKelmir(int64_t id) const { return FindEntry(l_h3, id, &Kelmir::id); }
    bool IsLocked(int64_t id) const { return Contains(l_lock, id); }
};
