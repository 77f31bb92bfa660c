// The kinds of popups. A kind's template has its name.
#pragma once

#include "engine/templates/value.h"

// clang-format off
#define POPUPS(X)                                                                                                      \
    X(Popup_Buff2, 1) X(Popup_Buff, 2) X(Popup_CardInfo, 3) X(Popup_Cheat, 4) X(Popup_CheatOutGame, 5)                 \
    X(Popup_StageLoading, 6) X(Popup_Common, 7) X(Popup_Tuto, 8) X(Popup_Talk_Tuto, 9) X(Popup_SynergyInfo, 10)        \
    X(Popup_UnitInfo, 11) X(Popup_GameResult, 12) X(Popup_InGameOption, 13) X(Popup_Mix, 14) X(Popup_MixNew, 15)       \
    X(Popup_BossTime, 16) X(Popup_TimeCharge, 17) X(Popup_Revive, 18) X(Popup_Synergy, 19) X(Popup_ComicTuto, 20)      \
    X(Popup_Map, 21) X(Popup_WantExit, 22) X(Popup_Warning, 23) X(Popup_Network, 24) X(Popup_AcquiredItem, 25)         \
    X(Popup_ItemInfo, 26) X(Popup_ItemInfoPreview, 27) X(Popup_UnitInfoLobby, 28) X(Popup_Dungeon, 29)                 \
    X(Popup_Tutorial, 30) X(Popup_RewardBuy, 31) X(Popup_Ef_BoxOpen, 32) X(Popup_BoxItemPer, 33) X(Popup_ItemList, 34) \
    X(Popup_CollectionItem, 35) X(Popup_RewardInfo, 36) X(Popup_SelectHero, 37) X(Popup_HeroInfo, 38)                  \
    X(Popup_BoxHeroUnitPer, 39) X(Popup_Blacksmith, 40) X(Popup_StorageChuck, 41) X(Popup_CountryText, 42)             \
    X(Popup_LobbyOption, 43) X(Popup_OptionCategory, 44) X(Popup_Post, 45) X(Popup_Info, 46) X(Popup_FriendCode, 47)   \
    X(Popup_InviteFriend, 48) X(Popup_Account, 49) X(Popup_Country, 50) X(Popup_Ranking, 51) X(Popup_RankProfile, 52)  \
    X(Popup_RankingReward, 53) X(Popup_SeasonPass, 54) X(Popup_SeasonPassQuest, 55) X(Popup_Quest, 56)                 \
    X(Popup_ItemPreview, 57) X(Popup_SPassBuyScore, 58) X(Popup_HotDeal, 59) X(Popup_NewPackage, 60)                   \
    X(Popup_DiceResult, 61) X(Popup_Bingo, 62) X(Popup_Board, 63) X(Popup_EventShop, 64) X(Popup_EventShop2, 65)       \
    X(Popup_CostRanking, 66) X(Popup_Common_NeverShown, 67) X(Popup_BingoShopExchange, 68) X(Popup_AbilityInfo, 69)    \
    X(Popup_AbilityHelper, 70) X(Popup_DailyCheck, 71) X(Popup_FirstBuy, 72) X(Popup_EquipUnit, 73)                    \
    X(Popup_InfoKelmir, 74) X(Popup_GuildCreate, 75) X(Popup_GuildJoin, 76) X(Popup_GuildManage, 77)                   \
    X(Popup_GuildQuest, 78) X(Popup_GuildRanking, 79) X(Popup_GuildShop, 80) X(Popup_GuildStatueInfo, 81)              \
    X(Popup_GuildProfileInfo, 82) X(Popup_GuildWon, 83) X(Popup_GuildDungeon, 84) X(Popup_GuildEdit, 85)               \
    X(Popup_GuildDailyCheck, 86) X(Popup_GuildMember, 87) X(Popup_GuildMemberProfile, 88) X(Popup_GuildChat, 89)       \
    X(Popup_GuildInfo, 90) X(Popup_AbilitySelect, 91) X(Popup_AbilityChange, 92) X(Popup_Update, 93)                   \
    X(Popup_SkinList, 94) X(Popup_SkinInfo, 95) X(Popup_Notice, 96) X(Popup_MultiReadySelect, 97)                      \
    X(Popup_MultiRoom, 98) X(Popup_DungeonMulti, 99) X(Popup_AutoMatching, 100) X(Popup_NewHeroGrowth, 101)            \
    X(Popup_NewHero, 102) X(Popup_DungeonTip, 104) X(Popup_EventPass, 105) X(Popup_EventPassQuest, 106)                \
    X(Popup_EventBuyScore, 107) X(Popup_HeroPass, 108) X(Popup_SelectReward, 109) X(Popup_EventApology, 110)           \
    X(Popup_PiggyBank, 111) X(Popup_Union, 112) X(Popup_UnionHeroInfo, 113) X(Popup_Chatting, 114)                     \
    X(Popup_ChatUser, 115) X(Popup_Friend, 9900)
// clang-format on

enum class PopUpState : int32_t
{
    None,
#define X(name, number) name = number,
    POPUPS(X)
#undef X
};
template <>
inline constexpr auto kEnumNames<PopUpState> = EnumNames<PopUpState>({
#define X(name, number) {#name, PopUpState::name},
    POPUPS(X)
#undef X
});
#undef POPUPS
