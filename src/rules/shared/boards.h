// Leaderboards of the account service. Each ranking has one board a tier, whose id stands in Chart_Rank, and a table of
// the ranking's name, in which every player has one row. Results hold their list in "rows".
#pragma once

#include "engine/json/record.h"

#include <string>
#include <vector>

namespace Shared {

struct BoardRequest
{
    static constexpr const char* kPage = "/account/board-page";       // to a list of BoardEntry
    static constexpr const char* kOwn = "/account/board-own";         // the same, empty without an entry
    static constexpr const char* kRewards = "/account/board-rewards"; // to a list of BoardReward

    std::string board;
    int count = 10, offset = 0; // of a page
    RECORD(board, count, offset);
};

struct BoardEntry
{
    std::string gamerInDate; // the player's id: when the account was made
    std::string nickname, score, index, rank, extraData;
    RECORD(gamerInDate, nickname, score, index, rank, extraData);
};

struct BoardReward
{
    int startRank = 0, endRank = 0;
    int ParserID = 0; // row of Chart_ContentsReward
    RECORD(startRank, endRank, ParserID);
};

struct BoardRow
{
    static constexpr const char* kRead = "/account/board-rows";     // needs the table; to a list of rows
    static constexpr const char* kInsert = "/account/board-insert"; // to {"inDate"}
    static constexpr const char* kUpdate = "/account/board-update"; // status 204: stored, and the board is up to date

    std::string table;
    std::string board;  // that an update shall enter
    std::string inDate; // the row's key
    int64_t score = 0;
    std::string extraData; // JSON of a RankData::Lite
    RECORD(table, board, inDate, score, extraData);
};

} // namespace Shared
