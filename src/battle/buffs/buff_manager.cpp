/*
 * Queues the buff choices that a player has earned, brings them up one at a time and applies the
 * offer he takes. AddBuff fills the queue; CheckLeft moves its front into the current choice,
 * where GetChoice finds it, and opens the popup. The BuffAdded event then records the offer, turns
 * it into stats of the player and ends with BuffChanged. The static functions work on one shared
 * instance; while there is none, the queries answer with null, zero or an empty list. The chart
 * rows are cached apart from it.
 */
#include "battle/buffs/buff_manager.h"

#include "battle/buffs/buff_helper.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/assets/asset_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/lists.h"
#include "engine/time/time.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <numeric>

const AtStart buffManager{[] { Types::Add<BuffManager>(); }};

namespace {

BuffManager::Data Read(const ChartRow& row)
{
    BuffManager::Data data;
    data.type = static_cast<BuffType>(row.id);
    data.Per = row.Float("Per");
    data.l_Normal = {row.Float("Normal_1"), row.Float("Normal_2"), row.Float("Normal_3")};
    data.Unit = row.Int("Unit");
    data.Count = row.Int("Count");
    data.Etc = row.Int("Etc");
    data.Etc2 = row.Int("Etc2");
    data.WaveBuff = row.Int("WaveBuff") == 1;
    data.StatType = static_cast<StatType>(row.Int("StatType"));
    data.UpdateStat = row.Int("UpdateStat");
    data.NeedCondition = row.Int("NeedCondition") == 1;
    data.Explain = row.Text("Explain");
    data.Resource = row.Text("Resource");
    return data;
}

// Type and unit together are the key, so the same boost for two units makes two entries. As a
// template it serves both the const list in GetBuff and the one in BuffAdded, whose count is
// raised.
template <class Buffs>
auto* FindBuff(Buffs& buffs, BuffType type, UnitType unitType)
{
    return FindIf(buffs, [&](const auto& taken) { return taken.buffType == type && taken.unitType == unitType; });
}

void AddStat(StatType type, int id, std::vector<float> values, std::vector<int> etc = {})
{
    StatManager::AddStat(type, kPlayer, Stat(type, id, std::move(values), std::move(etc)));
}

} // namespace

// The rows are read again only when the charts have a new revision. That clears the list, so
// references to rows, also those from GetData, must not be kept across a change of the charts.
const std::vector<BuffManager::Data>& BuffManager::GetAllData()
{
    static std::vector<Data> rows;
    static int revision = -1;
    if (revision != ChartManager::Revision()) {
        rows.clear();
        for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Buff))
            rows.push_back(Read(row));
        revision = ChartManager::Revision();
    }
    return rows;
}

// Never returns without a row: an unknown type throws ChartError, so callers need no test.
const BuffManager::Data& BuffManager::GetData(BuffType type)
{
    const std::vector<Data>& rows = GetAllData();
    const auto* row = FindEntry(rows, type, &Data::type);
    if (!row)
        throw ChartError("no buff " + std::to_string(static_cast<int>(type)));
    return *row;
}

void BuffManager::OnCreated()
{
    instance.Set(this);
    EventManager::Add_Event(UEventType::BuffAdded, this, &BuffManager::BuffAdded);
    // The icons are static and outlive a manager, so those of the last battle have to be removed
    // here.
    BuffIcons::Clear();
}

void BuffManager::OnFrame()
{
    if (MapManager::battle()) // what the icons show doesn't end while a fight is prepared
        BuffIcons::CountDown(Time::Delta());
}

// ---- The queue

void BuffManager::AddBuff(int buffCnt, const std::string& reason, bool isWave, const std::vector<Buff_Select>& rands)
{
    // Once the battle is decided, the player is offered only preset prizes, no helpers. At an exit he may still go on.
    const Map* map = MapManager::GetMap();
    const bool isOver = map && map->IsDecided() && !MapManager::IsAtExit();
    if (!instance || buffCnt < 1 || (isOver && rands.empty()))
        return;
    // Every choice gets its own entry with the same reason and presets: a count of 3 means three
    // choices one after another.
    for (; buffCnt > 0; --buffCnt)
        instance->left.push_back({isWave, reason, rands});
    const PopUpManager& popups = PopUpManager::instance();
    // While a buff popup is open, the new entries only wait in the queue, until CheckLeft is
    // called again.
    if (!popups.IsPopupShowing(PopUpState::Popup_Buff) && !popups.IsPopupShowing(PopUpState::Popup_Buff2))
        CheckLeft();
}

void BuffManager::AddStartBuffs()
{
    AddBuff(MapHelper::GetData(GameManager::outData().mapId).StartBuff, Lan::Get("Str_BuffByFirstBattle"), false);
}

// Tells whether a further choice was brought up. If it returns false, the queue and the current
// choice are unchanged.
bool BuffManager::CheckLeft()
{
    const AssetManager& settings = AssetManager::Get();
    const bool isOver = GameManager::Indata().state == GameState::GameEnd;
    if (!instance || instance->left.empty() || isOver || settings.noBuff || settings.recording)
        return false;
    // The choice is set before the popup is shown, so that the popup can already find it. If
    // Popup_Buff is still open, only the choice beneath it changes.
    instance->choice = std::move(instance->left.front());
    instance->left.pop_front();
    if (!PopUpManager::IsPopupShowing(PopUpState::Popup_Buff))
        PopUpManager::ShowPopUp(PopUpState::Popup_Buff);
    return true;
}

// The pointer leads into the instance, and the next CheckLeft puts another choice in the same
// place.
const BuffManager::Choice* BuffManager::GetChoice()
{
    return instance && instance->choice ? &*instance->choice : nullptr;
}

// ---- What was taken

const BuffManager::Buff* BuffManager::GetBuff(BuffType type, UnitType unitType)
{
    return instance ? FindBuff(std::as_const(instance->buffs), type, unitType) : nullptr;
}

int BuffManager::GetBuffCnt(BuffType type, UnitType unitType)
{
    const Buff* buff = GetBuff(type, unitType);
    return buff ? buff->count : 0;
}

const std::vector<Buff_Select>& BuffManager::GetTaken()
{
    static const std::vector<Buff_Select> kNone;
    return instance ? instance->taken : kNone;
}

// The start lasts until two offers are taken. It counts the offers themselves, so taking the same
// buff twice ends it as well.
bool BuffManager::isStartBuffType()
{
    return GetTaken().size() < 2;
}

void BuffManager::BuffAdded(const Buff_Select& offer)
{
    // The offer is recorded first, because the sum for the icon below runs over all taken offers,
    // including this one.
    taken.push_back(offer);
    if (Buff* known = FindBuff(buffs, offer.buffType, offer.unitType))
        ++known->count;
    else
        buffs.push_back({offer.buffType, offer.unitType, 1, offer.etc, offer.etc2});

    // The stat gets the values with their raises as they are now; raises that the player gains
    // later don't change it.
    if (const StatType type = GetData(offer.buffType).StatType; type != StatType::None)
        AddStat(type, static_cast<int>(offer.unitType), BuffHelper::GetBuffValues(offer.buffType),
                {offer.etc, offer.etc2});
    // The offer holds the curse as a positive number, and the stat takes it negated: 5 becomes -5.
    if (offer.curseValue > 0)
        AddStat(StatType::InGame_All_Unit_Atk_Minus, Stat::CURSE, {-offer.curseValue});
    if (offer.allAtkUp > 0) {
        AddStat(StatType::Buff_All_Atk_Mul, Stat::STAT_GLOBAL, {offer.allAtkUp});
        // The stat gets only this offer's boost, while the icon shows the total: after boosts of
        // 10 and 5 it stands at 15.
        const float sum = std::accumulate(taken.begin(), taken.end(), 0.0f,
                                          [](float total, const Buff_Select& one) { return total + one.allAtkUp; });
        BuffIcons::AddBuff(BuffIconType::Unit_Legend_Atk_Up_When_Merge, Format("{0}%", sum));
    }
    constexpr StatType kBarrel = StatType::Barrel_Spawn_On_NonCombinable_Unit_Select;
    // The lottery is drawn last, only if the offer wasn't a recommended one and the player has the
    // stat.
    if (!offer.recommend && StatManager::IsStat(kBarrel, kPlayer) &&
        MainUiHelper::Is_Lotto(StatManager::GetStatValue(kBarrel, kPlayer)))
        MapObjManager::CreateOakBarrel();
    // Comes last, so that listeners find the lists and stats already changed.
    EventManager::Invoke_Event(UEventType::BuffChanged, offer);
}
