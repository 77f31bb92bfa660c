// The kinds of popups. A kind's template has its name.
#pragma once

#include "engine/templates/named_enum.h"

// Names the kinds of popups, and the names do the work: PopUpManager instantiates the template
// called like the enumerator, and ShowPopUp<T> finds the enumerator by the class's name. A new
// kind thus needs the same name here and on its template, and on its class if it has one. The
// numbers count up from None at 0 to Popup_NewHero at 102; 103 is free, Popup_DungeonTip is set to
// 104, Popup_ChatUser comes to 115, and Popup_Friend stands apart at 9900. One entry inserted
// before Popup_DungeonTip shifts those between; a second would make Popup_NewHero share 104.
NAMED_ENUM(PopUpState, None, Popup_Buff2, Popup_Buff, Popup_CardInfo, Popup_Cheat, Popup_CheatOutGame,
           Popup_StageLoading, Popup_Common, Popup_Tuto, Popup_Talk_Tuto, Popup_SynergyInfo, Popup_UnitInfo,
           Popup_GameResult, Popup_InGameOption, Popup_Mix, Popup_MixNew, Popup_BossTime, Popup_TimeCharge,
           Popup_Revive, Popup_Synergy, Popup_ComicTuto, Popup_Map, Popup_WantExit, Popup_Warning, Popup_Network,
           Popup_AcquiredItem, Popup_ItemInfo, Popup_ItemInfoPreview, Popup_UnitInfoLobby, Popup_Dungeon,
           Popup_Tutorial, Popup_RewardBuy, Popup_Ef_BoxOpen, Popup_BoxItemPer, Popup_ItemList, Popup_CollectionItem,
           Popup_RewardInfo, Popup_SelectHero, Popup_HeroInfo, Popup_BoxHeroUnitPer, Popup_Blacksmith,
           Popup_StorageChuck, Popup_CountryText, Popup_LobbyOption, Popup_OptionCategory, Popup_Post, Popup_Info,
           Popup_FriendCode, Popup_InviteFriend, Popup_Account, Popup_Country, Popup_Ranking, Popup_RankProfile,
           Popup_RankingReward, Popup_SeasonPass, Popup_SeasonPassQuest, Popup_Quest, Popup_ItemPreview,
           Popup_SPassBuyScore, Popup_HotDeal, Popup_NewPackage, Popup_DiceResult, Popup_Bingo, Popup_Board,
           Popup_EventShop, Popup_EventShop2, Popup_CostRanking, Popup_Common_NeverShown, Popup_BingoShopExchange,
           Popup_AbilityInfo, Popup_AbilityHelper, Popup_DailyCheck, Popup_FirstBuy, Popup_EquipUnit, Popup_InfoKelmir,
           Popup_GuildCreate, Popup_GuildJoin, Popup_GuildManage, Popup_GuildQuest, Popup_GuildRanking, Popup_GuildShop,
           Popup_GuildStatueInfo, Popup_GuildProfileInfo, Popup_GuildWon, Popup_GuildDungeon, Popup_GuildEdit,
           Popup_GuildDailyCheck, Popup_GuildMember, Popup_GuildMemberProfile, Popup_GuildChat, Popup_GuildInfo,
           Popup_AbilitySelect, Popup_AbilityChange, Popup_Update, Popup_SkinList, Popup_SkinInfo, Popup_Notice,
           Popup_MultiReadySelect, Popup_MultiRoom, Popup_DungeonMulti, Popup_AutoMatching, Popup_NewHeroGrowth,
           Popup_NewHero, Popup_DungeonTip = 104, Popup_EventPass, Popup_EventPassQuest, Popup_EventBuyScore,
           Popup_HeroPass, Popup_SelectReward, Popup_EventApology, Popup_PiggyBank, Popup_Union, Popup_UnionHeroInfo,
           Popup_Chatting, Popup_ChatUser, Popup_Friend = 9900);
