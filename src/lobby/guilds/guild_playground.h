// GuildPlayground: the members who were there within the last half hour stroll around the middle of the guild's hall
// as the heroes that they play, and say what they write in the guild's chat.
//
// The component goes beside a FigureView; its places are in the figures' units, seen from the view.
#pragma once

#include "engine/animation/animator.h"
#include "engine/drawing/figure_view.h"
#include "engine/math/rect.h"
#include "rules/text/date_time.h"
#include "session/guild/guild_info.h"

#include <map>
#include <optional>

class Ef_Talk;
struct ChatMessageData;

// Where the heroes may walk: around the obstacle in the middle.
struct PlaygroundMap
{
    Rect bounds = {{-6, -4}, {6, 5}};
    Rect obstacle = {{-2, -1}, {2, 2}};

    bool IsBlocked(Vec2 place) const; // the edge itself is free
    Vec2 RandomPlace() const;
    bool Crosses(Vec2 from, Vec2 to) const;
    std::optional<Vec2> CornerOnWay(Vec2 from, Vec2 to) const; // the corner to pass first; none on a free way
};

class GuildPlaygroundHero final : public Component
{
public:
    void Init(const PlaygroundMap& newMap, float speed);
    void ResetMove(); // a hero who stands still goes on soon
    void ShowSpeechBubble(const std::string& message);

    void OnFrame() override;

private:
    void Stand(float atLeast, float atMost);
    void PickTarget();
    void Walk(float seconds);

    PlaygroundMap map;
    Ref<Animator> animator;
    Ref<Object> trLook; // turned to where he goes
    Ref<Ef_Talk> efTalk;
    Vec2 targetPos;
    std::optional<Vec2> cornerWaypoint;
    float moveSpeed = 1;
    float idleTimer = 0;
    bool isIdle = true;
};

class GuildPlayground final : public Component
{
public:
    static bool IsOnline(const std::string& lastLogin, DateTime now);

    void OnCreated() override;
    void OnEnabled() override;

private:
    struct Figure
    {
        Ref<GuildPlaygroundHero> mover;
        int hero = 0, skin = 0;
    };

    void Spawn();
    Ref<GuildPlaygroundHero> Make(const std::string& nickname, const GuildMemberActivity& look);
    void Talk(const ChatMessageData& message);

    std::map<std::string, Figure> playgroundHeroes; // by nickname
};
