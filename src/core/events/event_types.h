// The events of the bus and what each carries.
#pragma once

#include "engine/math/vec2.h"

#include <map>
#include <memory>
#include <string>
#include <variant>
#include <vector>

// Declarations are enough here, as events carry these classes by pointer or reference. The enums
// go by value, which works because their underlying type is stated; it has to match the one in
// their definitions.
class BattleEntity;
class BigInteger;
class Component;
class FusionNetwork;
class Hero;
class MapObj;
class OakBarrel;
class UIPopUp;
struct ApiCallBack;
struct Buff_Select;
struct FieldUnitData;
struct KelmirWorldData;
struct PlayerRef;
struct Room;
struct SessionInfo;
struct Wave;
enum class Dir : int32_t;
enum class EndResult : int32_t;
enum class PageType : int32_t;
enum class PopUpState : int32_t;
enum class RPCType : int32_t;
enum class RoomType : int32_t;
enum class ShopID : int32_t;
enum class ShutdownReason : int32_t;
enum class StatType : int32_t;
enum class SynergyLevel : int32_t;
enum class SynergyType : int32_t;
enum class Team : int32_t;
enum class TickerType : int32_t;
enum class UnitType : int32_t;
enum class eSceneType : int32_t;

enum class OptionType
{
    BGM,
    Sfx,
    MovingPad,
    Quality,
    DmgFont,
    Vibe,
    LowPerformance,
    Chat,
    HeroSelf,
    AutoBuff,
    AutoKelmir,
    AutoMerge
};

// An event is told from others by its address.
struct AnyBusEvent
{
    // Printed in the bus's log lines. Two events with the same name would still be separate.
    const char* name;
};

// What it carries stands as the parameters of a function.
template <class Signature>
struct BusEvent : AnyBusEvent
{
};

// Inline gives the whole program one object for each event. Without it each source file would have
// its own copy at its own address, and a handler added in one file would miss what another raises.
// The parameter names only inform the reader. The inner braces fill the base AnyBusEvent.
#define EVENT(name, ...) inline constexpr BusEvent<void(__VA_ARGS__)> name = {{#name}}

namespace UEventType {

// The variant holds one of the two types, and std::get for the other one throws, so a handler has
// to know the option before it reads the value.
EVENT(OptionChanged, OptionType option, std::variant<bool, float> value); // BGM and Sfx have a volume
EVENT(UnitCreated, BattleEntity* fighter);
EVENT(UnitReturned, BattleEntity* fighter);
EVENT(MyUnitCardDataChanged, const std::shared_ptr<FieldUnitData>& card); // none: all were cleared
// Handlers receive values from the front: one may take the type, or type and team, but not isNew
// alone. A value inserted before others would shift what shorter handlers get, so new ones belong
// at the end.
EVENT(UnitCountChanged, UnitType type, Team team, bool isNew);            // not by revival
EVENT(UnitMerged, UnitType result);
EVENT(UnitCombined, UnitType result);
EVENT(GameStateChanged, EndResult result);
EVENT(InGameTimer, int seconds, const Wave* wave, int finalWave);
// A reference is carried as a reference, not copied. It holds while the handlers run; whoever
// needs the text later has to copy it.
EVENT(InGameTimerText, const std::string& text);
EVENT(WaveChanged, int wave, int finalWave);
EVENT(WaveText, const std::string& text);
EVENT(PadBeginDrag);
EVENT(PadDrag, Vec2 way);
EVENT(PadEndDrag);
EVENT(UnitDrag, bool begins);
EVENT(HeroDead);
EVENT(HeroRevived, Hero* hero);
EVENT(HeroLvChanged, int level);
EVENT(LifeChanged);
EVENT(HeroHpChanged, float ratio); // 0 when dead
EVENT(ExpChanged, int level, float progress);
EVENT(ManaChanged, int mana, bool isGained);
EVENT(BuffAdded, const Buff_Select& offer);
EVENT(BuffChanged, const Buff_Select& offer); // has just been applied
EVENT(StatChanged, StatType type, Team team, bool isSet);
// The comma in the map's type would split a macro argument, which is why EVENT takes its
// parameters as a variable list.
EVENT(SynergyChanged, const std::map<SynergyType, SynergyLevel>& active);
EVENT(EatMapObj, MapObj* eaten, BattleEntity* eater);
EVENT(OakBarrel_Broken, OakBarrel* barrel);
EVENT(HeroSkillSetting, UnitType hero, int mana);     // that the next use costs
EVENT(HeroSkillTimer, float seconds, float coolTime); // since the last use
EVENT(KelmirOpen, RoomType type, bool wasCleared);
EVENT(KelmirEnter, Dir door);
EVENT(KelmirRoomChanged, const Room* room, const KelmirWorldData* run);
EVENT(StrategyStateChanged);
EVENT(RecallBtnPressed);
EVENT(JellyBossDamaged, const BigInteger& damage);
EVENT(GhostBossDamaged, const BigInteger& damage);
EVENT(GhostTouchHero);
EVENT(StatSucceed, StatType type, Team team);
EVENT(FusionDataSpawned, FusionNetwork* network);
EVENT(FusionPickChanged);
EVENT(FusionTimer, int seconds);
// Arguments are built in braces, so a handler that takes this as float or int doesn't compile.
EVENT(Ping, double milliseconds);
EVENT(OnPlayerJoin, const PlayerRef& player);
EVENT(OnPlayerLeft, const PlayerRef& player);
EVENT(OnSessionListUpdated, const std::vector<SessionInfo>& open);
EVENT(RPC, RPCType type, const std::string& json, int sender);
EVENT(RPC_Changed, RPCType type, const std::string& json, int player);
EVENT(BuffSend, const Buff_Select& offer); // to the partner
EVENT(OtherPlayerHpChanged, float hp);
EVENT(ButtonClicked, Component* button);
EVENT(ShowPopup, PopUpState popup, bool isShown, UIPopUp* shown);
EVENT(SceneChanged, eSceneType scene);
EVENT(OnClick_PageBtn, PageType page, int sort, bool isForced);
EVENT(PageChanged, PageType page);
EVENT(SetTicker, TickerType type, bool isOn);
EVENT(GuildChanged);
EVENT(GuildInfoUpdated);
EVENT(ConsumeUnit, UnitType type, const std::shared_ptr<FieldUnitData>& card);
// Carries nothing, like the three below, and so has the type that LobbyEvents can queue.
EVENT(LocalShopChanged);
EVENT(ServerDataChanged);
EVENT(EtcChanged);
EVENT(InventoryChanged);
EVENT(InAppCallBack, const ApiCallBack& answer, ShopID id, int extra);
EVENT(OnMatchShutdown, ShutdownReason reason);

} // namespace UEventType

#undef EVENT
