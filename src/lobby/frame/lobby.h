// Lobby: the root of the lobby scene. On entry it sends the results of battles that are still stored on this device and
// shows what they have earned. From then on it keeps the badges up to date.
#pragma once

#include "core/scenes/scene_parent.h"
#include "engine/time/async.h"
#include "engine/time/event.h"
#include "rules/maps/map_types.h"
#include "rules/save/game_result.h"
#include "rules/text/date_time.h"
#include "session/api/api.h"

class Lobby final : public SceneParent
{
public:
    // Each page tells what waits for the player there, when the lobby begins and whenever his goods have changed.
    static inline Event<DateTime> CheckTickers;
    static inline Event<> DayBegan; // while the lobby is open, and the service has looked at the calendar

    // What is to be done or shown once the lobby has begun and nothing else is open, in this order. Each step looks
    // whether its time has come, and returns when the player is done with it.
    enum class Entry
    {
        Guild, // first: the mailbox must know who leads the guild
        Mail,
        Notices,
        Purchases, // that were not finished
        Rewards,   // of ended weeks and seasons
        Lessons
    };
    static void AddEntryStep(Entry place, std::function<Task<>()> step);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void EscPopup() override;

private:
    Task<> Begin();
    Task<> FollowDays();                                 // those that begin while the lobby is open
    Task<bool> SubmitSavedGameResult(GameResult result); // false: it has to wait for the next time
    static void ContributeGuildDungeonPoint(const ApiCallBack& paid);
    static void NotePostGameNews(const ApiCallBack& paid, const GameResult& result);
    Task<> ShowPostGameResultPopups(ApiCallBack paid, GameResult result);
    Task<> MigrateSave();

    static bool CanAutoReplay(const GameResult& result);
    Task<> AutoReplay(GameResult result); // asks, and begins by itself when nobody answers
    void StartAutoReplay(const GameResult& result);

    void OnGoods();
};
