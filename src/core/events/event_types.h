// The events of the bus and what each carries, in order.
#pragma once

#include <string_view>

enum class UEventType
{
    None,
    OptionChanged,         // OptionType, new value (float or bool)
    UnitCreated,           // BattleEntity*
    UnitReturned,          // BattleEntity*
    MyUnitCardDataChanged, // UnitManager::Card; nothing when all cards are cleared
    UnitCountChanged,      // UnitType, Team, bool: created other than by revival
    UnitMerged,            // UnitType that the merge gave
    UnitCombined,          // UnitType that the combination gave
    GameStateChanged,      // EndResult
    InGameTimer,           // whole seconds (int), const Wave*, final wave number (int)
    InGameTimerText,       // clock text
    WaveChanged,           // wave number (int), final wave number (int)
    WaveText,              // wave text
    PadBeginDrag,
    PadDrag,    // pad offset (Vec2)
    PadEndDrag, // Vec2{}
    UnitDrag,   // bool: begins
    HeroDead,
    HeroRevived,   // Hero*
    HeroLvChanged, // level (int)
    LifeChanged,
    HeroHpChanged,     // ratio 0 to 1 (float), 0 when dead
    ExpChanged,        // level index (int), progress in that level (float)
    ManaChanged,       // mana now (int), bool: gained
    BuffAdded,         // Buff_Select; nothing from the cheat panel
    BuffChanged,       // Buff_Select just applied
    StatChanged,       // StatType, Team, bool: added or set, not removed
    SynergyChanged,    // active synergies
    EatMapObj,         // MapDropObj*, Hero*
    OakBarrel_Broken,  // OakBarrel*
    HeroSkillSetting,  // UnitType of the hero, mana cost of the next use (int)
    HeroSkillTimer,    // seconds since the last use, cooldown (float)
    KelmirOpen,        // RoomType, bool: cleared before
    KelmirEnter,       // Dir of the door
    KelmirRoomChanged, // the new room, the run's KelmirWorldData
    StrategyStateChanged,
    RecallBtnPressed,
    JellyBossDamaged, // damage (large number)
    GhostBossDamaged, // damage (large number) above 0
    GhostTouchHero,
    StatSucceed,       // StatType, Team
    FusionDataSpawned, // FusionNetwork*
    FusionPickChanged,
    FusionTimer,          // whole seconds (int)
    Ping,                 // milliseconds (double)
    OnPlayerJoin,         // player
    OnPlayerLeft,         // player
    OnSessionListUpdated, // open sessions
    RPC,                  // RPCType, JSON text, sender (int)
    RPC_Changed,          // RPCType, JSON text, player (int)
    BuffSend,             // Buff_Select offered to the partner
    OtherPlayerHpChanged, // hero's hit points (float)
    ButtonClicked,        // Component* of the button
    Show_Item,            // nothing (all), or a filter over items
    Show_Item_Selected,   // item ids (std::vector<int64_t>)
    OnClick_ItemElement,  // UiItemElement*
    ShowPopup,            // PopUpState, bool: shown, UIPopUp* when shown
    SceneChanged,         // eSceneType of the new scene
    OnClick_PageBtn,      // PageType, optional sort (int), optional bool: forced
    PageChanged,          // PageType
    SetTicker,            // TickerType, bool: on
    KelmirChanged,
    GuildChanged,
    GuildInfoUpdated,
    ConsumeUnit, // UnitType, FieldUnitData*
    LocalShopChanged,
    ServerDataChanged,
    EtcChanged,
    InventoryChanged,
    InAppCallBack,   // ApiCallBack; on success also ShopID, extra count (int)
    OnMatchShutdown, // shutdown reason
};
inline constexpr int kEventTypeCount = 71;

std::string_view EventName(UEventType type);

// First value of OptionChanged.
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
