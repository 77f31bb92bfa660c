// BuffManager: the choices that wait for the player, the draw of what they offer, and what was taken.
//
// A choice waits in the queue until the one before it has been made. The popup that shows it draws the offers and
// raises BuffAdded with the chosen one; here it becomes a stat, and BuffChanged tells those who apply the rest.
#pragma once

#include "field/records/buff_types.h"

#include <array>
#include <deque>
#include <span>
#include <string>

class BuffManager final : public Component
{
public:
    static inline SceneInstance<BuffManager> instance;

    struct Data // a row of the buff chart
    {
        BuffType type{};
        float Per = 0; // weight of the draw
        std::array<float, 3> l_Normal{};
        int Unit = 0; // below 0 no unit, 0 each offered one, 100 the hero, else that unit
        int Count = 0;
        int Etc = 0, Etc2 = 0;
        bool WaveBuff = false;
        ::StatType StatType{};
        int UpdateStat = 0; // whose fighters read their stats anew: 1 the player's, 2 the enemy's
        bool NeedCondition = false;
        std::string Explain;
        std::string Resource;
    };
    struct Buff // taken
    {
        BuffType buffType{};
        UnitType unitType{};
        int count = 0;
        int etc = 0, etc2 = 0; // of the first one taken
    };
    struct Choice
    {
        bool isWave;
        std::string reason;
        std::vector<Buff_Select> rands; // preset offers; none are drawn then
    };

    static void AddBuff(int buffCnt, const std::string& reason, bool isWave,
                        const std::vector<Buff_Select>& rands = {});
    static void AddStartBuffs();      // as many choices as the map's row says
    static bool CheckLeft();          // opens the next choice; false when none waits
    static const Choice* GetChoice(); // the one opened last, or none
    // `e_units` may be offered; `exclude` may not come again.
    static std::vector<Buff_Select> GetRandBuff(std::span<const UnitType> e_units, int count, bool isWave,
                                                std::span<const Buff_Select> exclude = {});
    // Percent of the offered mercenaries that are of this grade.
    static float GetUnitChance(std::span<const UnitType> e_units, bool isWave, UnitGrade grade);

    static const Buff* GetBuff(BuffType type, UnitType unitType);
    static int GetBuffCnt(BuffType type, UnitType unitType);
    static const std::vector<Buff_Select>& GetTaken(); // in order
    static bool isStartBuffType();                     // the first two choices offer plain units only

    static const Data& GetData(BuffType type); // valid until a chart changes
    static const std::vector<Data>& GetAllData();
    static bool IsUnitAdd(BuffType type) { return type == BuffType::Unit_Add || type == BuffType::Unit_Add2; }

    void OnCreated() override;
    void OnFrame() override;

private:
    void BuffAdded(const Buff_Select& offer);

    std::vector<Buff> buffs;
    std::vector<Buff_Select> taken;
    std::deque<Choice> left;
    std::optional<Choice> choice;
};
