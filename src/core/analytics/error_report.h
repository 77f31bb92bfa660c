// Tells the makers of an error that a player ran into, with where he was.
#pragma once

#include "engine/json/record.h"

#include <functional>
#include <optional>
#include <string>

struct ErrorLog
{
    std::string log; // where it came from
    std::string con; // what the log says
    std::string v;   // of the program
    std::string platform;
    std::string lan;
    std::string UID;
    std::string Nick;
    std::string Scene;
    std::string Page;
    std::string popup;
    RECORD(log, con, v, platform, lan, UID, Nick, Scene, Page, popup);

    static void Send(const std::string& stacktrace, const std::string& condition);

    // Sends the first error that the log shows from now on, and no other one.
    static void ReportFirstError();

    // What is in front of the player, by name. The lobby tells its page.
    static inline std::function<std::string()> page;
    static std::string FrontPage() { return page ? page() : "None"; }
    static std::string FrontPopup();
};

// Tells the makers of a failure that the game has handled. Each kind lists its own fields with those that all share:
//
//     struct MailFailure : FailureReport
//     {
//         std::string inDate;
//         RECORD(type, errorName, detail, inDate, userId, version, platform);
//     };
//     FailureReport::Send("[Mail]", Json::Write(MailFailure{{"MailFailure", errorName, detail}, inDate}));
struct FailureReport
{
    FailureReport(std::string newType, std::string newErrorName, std::string_view newDetail);

    std::string type, errorName, detail;         // cut when it is long
    std::optional<std::string> userId, nickname; // of the player, once he has an account
    int64_t updateCount = -1;                    // of his save
    std::string version, platform;               // of the program

    static void Send(std::string_view source, const std::string& report); // to the log, too
};
