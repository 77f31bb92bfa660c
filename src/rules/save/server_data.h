// The player's whole save. The server writes it and returns it with every game action; the client replaces its copy
// whole, runs Check and answers every question from it. Changes that the client makes to its copy last until the next
// reply; the service changes saves with the same operations.
//
// A part's static `info` is that part of the signed-in player's save.
#pragma once

#include "rules/save/cost_data.h"
#include "rules/save/hero_data.h"
#include "rules/save/item_data.h"
#include "rules/save/kelmir_data.h"
#include "rules/save/map_data.h"
#include "rules/save/post_data.h"
#include "rules/save/quest_data.h"
#include "rules/save/unit_data.h"
#include "rules/save/user_equipped.h"
#include "rules/save/user_option.h"

#include <optional>
#include <string>
#include <string_view>

struct ServerData
{
    std::string join;         // when the account was made
    SystemLanguage lan{};     // of his country
    bool hasLan = false;      // without it, 0 in `lan` is no country yet
    int64_t updateCount = 0;  // the server's revision, sent back with every request
    std::string Version_Join; // client version at that time
    std::string Version;      // client version that last brought the save up to date
    ::UnitData UnitData;
    ::CostData CostData;
    ::ItemData ItemData;
    ::QuestData QuestData;
    ::MapData MapData;
    ::HeroData HeroData;
    ::KelmirData KelmirData;
    ::PostData PostData;
    std::optional<::UserOption> UserOption; // as last sent by the client
    std::optional<::UserEquipped> UserEquipped;
    int64_t GameStartTicks = 0; // the last battle start that the server recorded
    int GameStartMapId = 0;
    float GameStartMoreGold = 0; // percent that the team of that battle adds to its pay
    // Rerolls that were offered and not yet taken.
    int64_t PendingItemRerollId = 0;
    std::optional<::ItemData::Item> PendingItemReroll;
    int64_t PendingKelmirRerollId = 0;
    std::optional<::KelmirData::Kelmir> PendingKelmirReroll;
    RECORD(join, lan, hasLan, updateCount, Version_Join, Version, UnitData, CostData, ItemData, QuestData, MapData,
           HeroData, KelmirData, PostData, UserOption, UserEquipped, GameStartTicks, GameStartMapId, GameStartMoreGold,
           PendingItemRerollId, PendingItemReroll, PendingKelmirRerollId, PendingKelmirReroll);

    // Fills what is missing and brings old shapes up to date. Tells the observer once everything is in place.
    void Check(DateTime now);
    // A new player's save: complete, and with the starter goods equipped. Throws without a version.
    void InitializeNewAccount(DateTime now, std::string_view clientVersion);
    void SetLan(SystemLanguage language);
    // Locks or frees items and Kelmir parts. What he doesn't own stays out.
    void SetLocks(const std::vector<int64_t>& items, const std::vector<int64_t>& parts, bool areLocked);
    bool IsVersionEqualOrHigher(std::string_view version) const; // the account was made with this version or later

    // What Check fills in; the program sets them at its start.
    static inline std::string appVersion;
    static inline SystemLanguage deviceLanguage = SystemLanguage::English;

    // The signed-in player's save; its owner sets it whenever it is replaced, and null when he signs out. An empty one
    // stands in for none.
    static void SetCurrent(ServerData* save);
    static ServerData& Current();
    static bool HasCurrent();
};

// It has hundreds of members: how they are read and written is compiled once.
extern template void json_detail::DescribeRecord<ServerData>(void*, Members&);
