// What the players of a run for two tell each other, and what becomes of it.
#include "battle/buffs/buff_helper.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "engine/text/markup.h"
#include "engine/text/strings.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "modes/kelmir/two_players/kelmir_two_players.h"
#include "modes/kelmir/two_players/ui_chat_manager.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_network.h"
#include "session/match/match_making.h"

#include <algorithm>

namespace {

using ChatType = RpcChat::ChatType;

// An offer of a unit keeps its first line, or the whole text if there is no line break. Others are
// joined: "Attack\n+10%" becomes "Attack: +10%".
std::string Explain(const Buff_Select& offer) // in one line
{
    const std::string text = ParseMarkup(BuffHelper::GetBuffExplain(offer)).text;
    if (BuffManager::IsUnitAdd(offer.buffType))
        return text.substr(0, text.find('\n')); // a hint about the unit may follow
    return ReplaceAll(text, "\n", ": ");
}

// An offer of the partner's, as the own game could have made it; none for what it could not.
std::optional<Buff_Select> ReadOffer(const std::string& json)
{
    constexpr int kMostCards = 2;
    constexpr float kMostUp = 1000; // percent
    std::optional<Buff_Select> offer = SimpleJson::Parse<Buff_Select>(json);
    const auto& rows = BuffManager::GetAllData();
    // Text that can't be parsed ends at rows.end() too, so it leaves by the same way as an unknown
    // buffType.
    const auto row = offer ? std::ranges::find(rows, offer->buffType, &BuffManager::Data::type) : rows.end();
    // Written as a negated range so that NaN is refused as well, since every ordered comparison
    // with it is false. Exactly 1000 still passes.
    if (row == rows.end() || !(offer->allAtkUp >= 0 && offer->allAtkUp <= kMostUp))
        return {};
    // An offer of units must name an ordinary unit and bring one or two cards.
    if (BuffManager::IsUnitAdd(offer->buffType)) {
        if (UnitHelper::GetUnitSort(offer->unitType) != UnitSort::Unit || offer->etc < 1 || offer->etc > kMostCards)
            return {};
    } else {
        // These numbers come from the own table, so whatever the sender wrote in them has no
        // effect.
        offer->etc = row->Etc;
        offer->etc2 = row->Etc2;
        if (UnitHelper::GetUnitSort(offer->unitType) == UnitSort::Hero)
            offer->unitType = UnitManager::e_hero; // what raises one's hero raises the other's
        else if (offer->unitType != UnitType::None && UnitHelper::GetUnitSort(offer->unitType) != UnitSort::Unit)
            return {};
    }
    offer->curseValue = 0; // of the sender's room
    offer->summonMonID = 0;
    return offer;
}

void Say(ChatType type, std::string line)
{
    FusionNetwork::Tell(RPCType::Chat, RpcChat{type, std::move(line)});
}

} // namespace

// ---- What this player tells

void Kelmir_TwoPlayers::BuffSend(const Buff_Select& offer)
{
    // This is the sender's own gain. The offer itself takes effect at the partner's, when he hears
    // SendBuff.
    StatManager::AddStat(offer.extraStatType, kPlayer,
                         Stat(offer.extraStatType, Stat::STAT_GLOBAL, offer.extraValues, {0}));
    // Must come before the message, which carries the totals that this call raises.
    ShowSent(offer);
    FusionNetwork::Tell(RPCType::SendBuff, RpcSendUnit{SimpleJson::Write(offer), atkUp_bySend, hpUp_bySend});
}

void Kelmir_TwoPlayers::ShowSent(const Buff_Select& offer)
{
    // The icon shows the running total: sending 5 and then 3 shows 5% and then 8%. The offer needs
    // at least one extra value, or at() throws.
    const auto add = [&offer](float& sum, BuffIconType icon) {
        sum += offer.extraValues.at(0);
        BuffIcons::AddBuff(icon, Format("{0}%", sum));
    };
    if (offer.extraStatType == StatType::InGame_Hero_Hp)
        add(hpUp_bySend, BuffIconType::Hero_Hp_Up_By_Sending);
    else if (offer.extraStatType == StatType::InGame_Hero_Atk)
        add(atkUp_bySend, BuffIconType::Hero_Atk_Up_By_Sending);
}

// Runs for a partner's offer too, because Hear raises the same event for it. What was received is
// thus announced like a choice of one's own.
void Kelmir_TwoPlayers::BuffAdded(const Buff_Select& offer)
{
    Say(ChatType::BuffSelect, Format(Lan::Get("Str_Chat_Select_Buff"), Explain(offer)));
}

void Kelmir_TwoPlayers::MyUnitCardDataChanged(const std::shared_ptr<FieldUnitData>& card)
{
    if (card)
        Say(ChatType::AddUnit, Format(Lan::Get("Str_Chat_Unit_Merge"), UnitHelper::GetUnitName(card->t)));
}

void Kelmir_TwoPlayers::UnitCountChanged(UnitType, Team team)
{
    // Only marks the change. OnLateFrame does the telling, so many changes in one frame cost one
    // message.
    areUnitsNew |= team == kPlayer;
}

// Tells the partner which units there are, once for all that came and fell in a frame.
void Kelmir_TwoPlayers::OnLateFrame()
{
    if (!std::exchange(areUnitsNew, false))
        return;
    RpcUnitChanged told;
    // Cards are grouped by type in the order in which each type first appears: A, B, A becomes A
    // 2, B 1.
    for (const UnitManager::Card& card : UnitManager::GetMyCards()) {
        if (auto* known = FindEntry(told.units, card->t, &RpcUnitChanged::Unit::t))
            ++known->c;
        else
            told.units.push_back({card->t, 1});
    }
    std::string text = SimpleJson::Write(told);
    // A text over the limit loses its last groups one by one and is written anew each time, until
    // it fits.
    for (; text.size() > MatchRules::kLongestCall; text = SimpleJson::Write(told))
        told.units.pop_back();
    // If one unit falls and another of its type comes in the same frame, the text can be the same
    // as before, and nothing is sent.
    if (text == toldUnits)
        return;
    toldUnits = text;
    FusionNetwork::Tell(RPCType::UnitChanged, text);
}

void Kelmir_TwoPlayers::LifeChanged()
{
    const int lives = std::clamp(GameManager::Indata().life, 0, MatchRules::kMostLives);
    FusionNetwork::Tell(RPCType::LifeChanged, RpcLifeChanged{lives});
}

// ---- What his partner tells

void Kelmir_TwoPlayers::RPC(RPCType type, const std::string& text, int sender)
{
    // Before and after the battle nothing is taken in, not even the own messages that come back.
    if (GameManager::Indata().state != GameState::Battle)
        return;
    // A text that yields no record is dropped. Otherwise the type of the record selects the
    // overload of Hear.
    const auto hear = [&]<class Record>(std::optional<Record> record) {
        if (record)
            Hear(*record, sender);
    };
    switch (type) {
    case RPCType::RoomDataChanged:
        return hear(ReadMatch<RpcRoomDataChanged>(text));
    case RPCType::SendBuff:
        return hear(ReadMatch<RpcSendUnit>(text));
    case RPCType::Chat:
        return hear(ReadMatch<RpcChat>(text));
    case RPCType::LifeChanged:
        return hear(ReadMatch<RpcLifeChanged>(text));
    default: // the session keeps the others
        return;
    }
}

void Kelmir_TwoPlayers::Hear(const RpcRoomDataChanged& room, int sender)
{
    const bool isClear = room.type == RcpRoomChangedType::Clear;
    // A room that this run doesn't have is ignored before it can reach the chat, the doors or the
    // list.
    if (!kelmir.Find(room.id))
        return;
    if (!MatchMaking::IsMe(sender)) {
        uiChatManager->AddChat(sender, ChatType::RoomChanged,
                               Lan::Get(isClear ? "Str_Chat_Clear_Room" : "Str_Chat_Move_Room"));
        if (!isClear)
            PartnerMoved(room.id);
    }
    // Done for either sender: this is where a room that the player himself has opened becomes
    // cleared.
    if (isClear)
        kelmir.AddClearRoom(room.id);
}

void Kelmir_TwoPlayers::Hear(const RpcSendUnit& sent, int sender)
{
    // The own message is ignored when it comes back, since BuffSend has already done the sender's
    // part.
    const std::optional<Buff_Select> offer = MatchMaking::IsMe(sender) ? std::nullopt : ReadOffer(sent.b);
    if (!offer)
        return;
    // These are totals and not increments, so they replace the old values.
    FusionManager::GetInData().otherPlayer_AtkUp_BySend = sent.a;
    FusionManager::GetInData().otherPlayer_HpUp_BySend = sent.h;
    uiChatManager->AddChat(sender, ChatType::SendBuff,
                           Format(Lan::Get("Str_Chat_Send_Buff"), "[" + Explain(*offer) + "]"));
    EventManager::Invoke_Event(UEventType::BuffAdded, *offer);
}

void Kelmir_TwoPlayers::Hear(const RpcChat& line, int sender)
{
    // A typed line is shown only when it comes back, as OnSubmit doesn't add it. The player's own
    // announcements are left out.
    if (line.type == ChatType::User || !MatchMaking::IsMe(sender))
        uiChatManager->AddChat(sender, line.type, line.msg);
}

void Kelmir_TwoPlayers::Hear(const RpcLifeChanged& lives, int sender)
{
    if (!MatchMaking::IsMe(sender))
        SetLife(lives.life);
}
