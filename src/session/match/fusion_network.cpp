/*
 * Carries one player's data between the two games. On the owner's side IntroduceMe, RPC and
 * HeroHpChanged write values to the session runner; on the other side Receive checks them and
 * fills the same fields. Either way Introduced runs once, when seed and info are there, and tells
 * FusionManager. Calls take another path: Rpc_MyStaticRpc sends them and raises the event RPC,
 * which each FusionNetwork hears and acts on only if the sender is its owner.
 */
#include "session/match/fusion_network.h"

#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/log.h"
#include "engine/random/random.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/save/hero_data.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"
#include "session/match/fusion_manager.h"
#include "session/match/fusion_timer.h"
#include "session/match/match_making.h"
#include "session/user/user.h"

namespace {

// Asked for at each choice: heroes, units of each phase, main and sub weapons.
constexpr int kOffers = 2;

std::vector<ItemType> Offer(ItemSort sort)
{
    std::vector<ItemType> types;
    for (const ItemData::Item& item : ItemHelper::PickRandItem(kOffers, sort))
        types.push_back(item.t);
    return types;
}

} // namespace

FusionNetwork& FusionNetwork::Spawn(Object& parent, PlayerRef owner)
{
    FusionNetwork& data = NewObject("FusionNetwork", &parent).Add<FusionNetwork>();
    data.owner = owner;
    // Set at once, so that the record names its player before he has chosen anything.
    data.pick.id = owner.PlayerId;
    FusionManager::Add(data);
    return data;
}

void FusionNetwork::OnCreated()
{
    Listen();
    SceneManager::Leaving.Add(this, [this] { Listen(); }); // a change of scenes removes all listeners of the event bus
}

void FusionNetwork::Listen()
{
    EventManager::Add_Event(UEventType::RPC, this, &FusionNetwork::RPC);
    EventManager::Add_Event(UEventType::HeroHpChanged, this, &FusionNetwork::HeroHpChanged);
}

// Tells the side that writes the values from the one that receives them.
bool FusionNetwork::IsMine() const
{
    return owner == MatchMaking::GetLocalPlayer();
}

// ---- Who plays

void FusionNetwork::IntroduceMe()
{
    info = GetMyInfo();
    // Never 0, because Receive takes 0 as a seed that hasn't come yet.
    seed = Random::Int(1, std::numeric_limits<int32_t>::max());
    SessionRunner& runner = *MatchMaking::GetRunner();
    runner.SetValue("seed", seed);
    runner.SetValue("Info", SimpleJson::Write(info));
    Introduced();
}

void FusionNetwork::Introduced()
{
    // Set before the calls below, since FusionManager counts only players with this flag.
    isIntroduced = true;
    EventManager::Invoke_Event(UEventType::FusionDataSpawned, this);
    FusionManager::Introduced();
}

FusionPlayerInfo FusionNetwork::GetMyInfo()
{
    if (!Orvane::Account)
        throw std::logic_error("nobody is signed in");
    if (!Orvane::User || !Orvane::User->Data())
        throw std::logic_error("there is no save yet");
    FusionPlayerInfo mine;
    mine.id = MatchMaking::GetLocalPlayer().PlayerId;
    mine.n = Orvane::Account->Nickname;
    mine.l = static_cast<int>(Orvane::User->Data()->lan);
    mine.a = HeroData::info().GetAccountLv();
    UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    for (const HeroData::Hero& hero : HeroHelper::PickRandHero(kOffers))
        mine.h.push_back({hero.t, hero.l, preset.GetSkinID(hero.t)});
    std::vector<UnitType> offered;
    // `offered` grows from phase to phase, so each pick is handed the types that earlier phases
    // have offered.
    for (int phase = static_cast<int>(PickPhase::Tower_1); phase <= static_cast<int>(PickPhase::Tower_6); ++phase)
        for (const UnitData::Unit& unit : UnitHelper::PickRandUnit(kOffers, UnitGrade::Normal, offered)) {
            mine.t.push_back({unit.t, unit.l, static_cast<PickPhase>(phase)});
            offered.push_back(unit.t);
        }
    mine.i = Offer(ItemSort::MainWeapon);
    mine.i2 = Offer(ItemSort::SubWeapon);
    return mine;
}

void FusionNetwork::Receive(const std::string& name, const JsonValue& value)
{
    if (name == "seed" && !isIntroduced)
        seed = std::max(value.ToInt(), 0);
    else if (name == "Info" && !isIntroduced) {
        const std::optional<FusionPlayerInfo> theirs = ReadMatch<FusionPlayerInfo>(value.ToText());
        // The id inside must be that of the player whose values these are, or he could speak for
        // another. The same holds for his choices.
        if (!theirs || theirs->id != owner.PlayerId)
            return Log::Warning("What player {} says of himself can't be", owner.PlayerId);
        info = *theirs;
    } else if (name == "pick") {
        const std::optional<PickInfo> theirs = ReadMatch<PickInfo>(value.ToText());
        if (!theirs || theirs->id != owner.PlayerId)
            return Log::Warning("What player {} has chosen can't be", owner.PlayerId);
        // The whole list comes each time and replaces the old one, so nothing has to be merged.
        pick = *theirs;
        EventManager::Invoke_Event(UEventType::FusionPickChanged);
    } else if (name == "heroHp") {
        // A ratio, so 1.5 becomes 1 and a negative one 0.
        heroHp = std::clamp(static_cast<float>(value.ToDouble()), 0.f, 1.f);
        EventManager::Invoke_Event(UEventType::OtherPlayerHpChanged, heroHp);
    } else if (name == "timer" && FusionTimer::instance) {
        FusionTimer::instance->Set(value.ToInt());
    }
    // Seed and info may come in either order; whichever is second completes the introduction. The
    // flag keeps later values from repeating it.
    if (!isIntroduced && seed != 0 && info.id != 0)
        Introduced();
}

// ---- In the match

void FusionNetwork::HeroHpChanged(float ratio)
{
    // Both players' objects hear this event, which is about the hero on this side, so only the own
    // one passes it on.
    if (IsMine())
        MatchMaking::GetRunner()->SetValue("heroHp", heroHp = ratio);
}

void FusionNetwork::Rpc_MyStaticRpc(SessionRunner* runner, RPCType type, const std::string& text, int playerId)
{
    if (!runner)
        throw std::invalid_argument("runner");
    // Checked before sending and before the local event, so that neither side acts on a call the
    // other doesn't get.
    if (text.size() > MatchRules::kLongestCall)
        return Log::Warning("A call of {} bytes is too long", text.size());
    runner->Call(type, text);
    EventManager::Invoke_Event(UEventType::RPC, type, text, playerId);
}

void FusionNetwork::Tell(RPCType type, const std::string& text)
{
    Rpc_MyStaticRpc(MatchMaking::GetRunner(), type, text, MatchMaking::GetLocalPlayer().PlayerId);
}

void FusionNetwork::RPC(RPCType type, const std::string& text, int sender)
{
    if (type == RPCType::Pick && sender == owner.PlayerId && IsMine()) {
        const std::optional<RpcPick> next = ReadMatch<RpcPick>(text);
        // With two choices made, only phase 2 is accepted; a repeated 1 or an early 3 is ignored.
        // A negative phase turns into a huge number here and fails too.
        if (next && static_cast<size_t>(next->phase) == pick.l.size()) { // one for each phase
            pick.l.push_back({next->phase, sender, next->idx});
            // The partner's copy changes through this value, in Receive, and not through the call
            // itself.
            MatchMaking::GetRunner()->SetValue("pick", SimpleJson::Write(pick));
            EventManager::Invoke_Event(UEventType::FusionPickChanged);
        }
    } else if (type == RPCType::UnitChanged && sender == owner.PlayerId && !IsMine()) {
        // Only the partner's units are kept, and a text that can't be read leaves the former ones.
        if (const std::optional<RpcUnitChanged> theirs = ReadMatch<RpcUnitChanged>(text))
            FusionManager::GetInData().otherPlayerUnits = theirs->units;
    }
    // Raised after the changes above, so that listeners find this player's new choices or units in
    // place.
    EventManager::Invoke_Event(UEventType::RPC_Changed, type, text, sender);
}
