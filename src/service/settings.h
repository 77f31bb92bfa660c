// What whoever runs the service may change while it runs: service.json in its data folder. Without the file, or without
// a member, the values below hold; while the file cannot be read, what it said last. To try the game's screens:
//     {"version": "1.7.0", "updateType": "1"}   an update is offered; "2" demands it
//     {"minVersion": "1.5.0"}                   older games are let in down to this one, whose prices are the same
//     {"serverStatus": "2"}                     maintenance
//     {"tempNotice": "Back at 14:00."}          what the title says meanwhile
//     {"days": 1}                               tomorrow
//     {"newAccounts": 500}                      for a school whose pupils all begin in the same minute
//     {"mails": [{"Id": "summer", "Title": "Have a good summer!", "Items": [{"Id": "2/100", "Count": 1}]}]}
//                                               100 diamonds for everybody, once; "ExpireTime" ends it,
//                                               by Korea's clock: "2026-12-31T18:00:00", without a zone
//     {"notices": [{"Contents": [{"Language": "English", "Content": "Have a good summer!"}]}]}
//                                               stands above the news
// Tables are published beside it, and read at the next start: service/charts.h.
//
// Strangers are told apart by their addresses. Behind a proxy they all have the same one, so there the proxy has to
// limit what each may send.
#pragma once

#include "engine/device/application.h"
#include "engine/json/record.h"
#include "rules/shared/replies.h"

struct Settings
{
    std::string version = Application::kVersion; // the latest
    std::string updateType = "1";
    // Older games are turned away, as they show the prices of their day.
    std::string minVersion = Application::kVersion;
    std::string serverStatus = "0"; // 0 online, 1 offline, 2 maintenance
    std::string tempNotice;         // for the time of a maintenance; empty: the game's own words
    int days = 0;                   // by which the service's clock, and so the game's, is ahead
    std::vector<Shared::Mail> mails;
    std::vector<Shared::Notice> notices;
    int newAccounts = 100; // that one address may make in a minute
    RECORD(version, updateType, minVersion, serverStatus, tempNotice, days, mails, notices, newAccounts);

    static const Settings& Load();

    // Opens the cheats: "--developer", which the game gives to a service of its own.
    static inline bool isDeveloper = false;

    bool IsClosed() const { return serverStatus != "0"; }
    bool IsTooOld(std::string_view clientVersion) const;
};
