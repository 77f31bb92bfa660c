// The player's loadouts. One record lives on the device; a copy travels inside the save. Editing operations work on the
// current preset and end with Save, which the device's kind of this record overrides (store it, mark it as unsent, tell
// the pages). The device edits while the server decides what is owned: SanitizeForServerData takes out what isn't.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/items/item_types.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/units/unit_types.h"

#include <span>
#include <vector>

struct ServerData;

struct UserEquipped
{
    struct Preset
    {
        struct Skin
        {
            UnitType h{}; // hero
            int s = 0;    // skin id, 0 for none
            RECORD(h, s);
        };

        // Ids of -1 and types of 0 are empty slots.
        int id = 0;
        UnitType heroType{};
        std::vector<Skin> skins;
        std::vector<UnitType> units;  // 7, of which the hero uses the first 6 or all
        std::vector<int64_t> items;   // entry i holds the sort i + 1; a seventh stays empty
        std::vector<int64_t> kelmirs; // bodies
        std::vector<int64_t> creatures;
        std::vector<int64_t> pipes;
        std::vector<UnitType> l_u; // union heroes
        RECORD(id, heroType, skins, units, items, kelmirs, creatures, pipes, l_u);

        void Check(); // fills and pads, never removes
        void EquipSkin(UnitType hero, int skinID);
        int GetSkinID(UnitType hero) const;
        void ChangeItem(ItemSort sort, int64_t itemId);
        std::vector<int64_t>* GetEquippedIds(KelmirSort sort); // null for a sort without slots
        const std::vector<int64_t>* GetEquippedIds(KelmirSort sort) const;
        const std::vector<UnitType>& GetUnionHeroes() const { return l_u; }
        bool IsUnionEquipped(UnitType hero) const { return Contains(l_u, hero); }
        bool SanitizeForServerData(const ServerData& data);
    };

    virtual ~UserEquipped() = default;

    static constexpr size_t kMostPresets = 5;

    int preset = 0; // id of the current one
    std::vector<Preset> presets;
    RECORD(preset, presets);

    void Check();
    virtual void Save() {}
    bool SanitizeForServerData(const ServerData& data); // true when something had to go

    void SetPreset(int idx);
    Preset& GetPreset(); // made when it is first asked for
    const Preset* FindPreset() const { return FindEntry(presets, preset, &Preset::id); }

    void EquipHero(UnitType t);
    bool IsHeroEquipped(UnitType t) const;
    void EquipSkin(UnitType hero, int skinID);
    bool IsSkinEquipped(int skinID) const;
    void EquipUnit(UnitType t, UnitType prev, UnitType hero); // into the slot of `prev`, else a free one, else the last
    std::vector<UnitType> GetEquippedUnits(UnitType hero);    // the slots that the hero uses
    void EquipItem(ItemSort sort, int64_t id);
    bool IsItemEquipped(int64_t id) const;
    bool IsItemEquippedAnyPreset(int64_t id) const;

    void EquipKelmir(KelmirSort sort, int64_t id); // into the first free slot, if any
    void UnEquipKelmir(KelmirSort sort, int64_t id);
    bool IsKelmirEquipped(KelmirSort sort, int64_t id) const;
    bool IsKelmirEquippedAnyPreset(int64_t id) const;
    int GetEquippedCount(KelmirSort sort) const;
    void CheckAllKelmir(std::span<const int64_t> ownedIds); // drops parts that are gone from every preset

    void ChangeUnion(int idx, UnitType hero);
    void UnEquipUnion(UnitType hero);
};
