/*
 * Shows guild members as strolling heroes. GuildPlayground::Spawn compares the cached guild with
 * the figures already there, keeps those that still fit, has Make build the others and destroys
 * the rest. It runs when the component is enabled and again on two guild events. Each figure then
 * moves by itself in OnFrame, switching between Stand and Walk, with PlaygroundMap supplying
 * targets and the corner to go round. Chat lines reach the figures through Talk, which looks them
 * up by nickname in the map that Spawn keeps.
 */
#include "lobby/guilds/guild_playground.h"

#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "engine/lists.h"
#include "engine/templates/template.h"
#include "engine/templates/type_builder.h"
#include "engine/time/time.h"
#include "field/effects/ef_talk.h"
#include "rules/main_ui_helper.h"
#include "rules/units/unit_helper.h"
#include "session/chat/chat_manager.h"
#include "session/clock/server_manager.h"
#include "session/guild/guild_cache.h"

#include <algorithm>

namespace {

constexpr double kOnlineMinutes = 30;
// Has to stay larger than half a step, or a hero could hop back and forth over his goal. At speed
// 1.5 and 60 frames a second a step is 0.025.
constexpr float kArrived = 0.2f;

const AtStart guildPlayground{[] { Types::Add<GuildPlayground, GuildPlaygroundHero>(); }};

} // namespace

// ---- The ground

bool PlaygroundMap::IsBlocked(Vec2 place) const
{
    return place.x > obstacle.min.x && place.x < obstacle.max.x && place.y > obstacle.min.y && place.y < obstacle.max.y;
}

Vec2 PlaygroundMap::RandomPlace() const
{
    // The default obstacle covers 12 of the 108 square units, so a second draw is seldom needed.
    // The limit keeps the loop finite; after twenty blocked draws the last place is returned as it
    // is.
    constexpr int kTries = 20;
    Vec2 place;
    for (int i = 0; i < kTries; ++i) {
        place = {MainUiHelper::GetRandom(bounds.min.x, bounds.max.x),
                 MainUiHelper::GetRandom(bounds.min.y, bounds.max.y)};
        if (!IsBlocked(place))
            break;
    }
    return place;
}

// Clips the way to the obstacle's range on each axis: what is left of the way lies inside the obstacle.
bool PlaygroundMap::Crosses(Vec2 from, Vec2 to) const
{
    constexpr float kStraight = 0.001f;
    // Both are shares of the way, 0 at the start and 1 at the goal. From (-4, 0) to (4, 0) the x
    // axis narrows them to 0.25 and 0.75, and y leaves them so: the way crosses.
    float enter = 0, leave = 1;
    const auto cut = [&](float start, float way, float low, float high) {
        // Without movement on this axis there is nothing to divide by: the whole way lies within
        // the range or none of it does.
        if (std::abs(way) <= kStraight)
            return start >= low && start <= high;
        // Going left or down meets the high edge first, so the two shares are put in order.
        const auto [first, last] = std::minmax({(low - start) / way, (high - start) / way});
        enter = std::max(enter, first);
        leave = std::min(leave, last);
        return enter <= leave;
    };
    // The second call narrows what the first one left, so the way has to be within both ranges at
    // the same time. Touching the edge counts as crossing here, unlike in IsBlocked.
    return cut(from.x, to.x - from.x, obstacle.min.x, obstacle.max.x) &&
           cut(from.y, to.y - from.y, obstacle.min.y, obstacle.max.y);
}

std::optional<Vec2> PlaygroundMap::CornerOnWay(Vec2 from, Vec2 to) const
{
    if (!Crosses(from, to))
        return std::nullopt;
    constexpr float kRoom = 0.5f;
    // The corners keep some room to the obstacle but stay within the bounds. Walk clamps to those
    // bounds, so a corner beyond them might never be reached. By default they are at x -2.5 and
    // 2.5, y -1.5 and 2.5.
    const float left = std::max(obstacle.min.x - kRoom, bounds.min.x);
    const float right = std::min(obstacle.max.x + kRoom, bounds.max.x);
    const float bottom = std::max(obstacle.min.y - kRoom, bounds.min.y);
    const float top = std::min(obstacle.max.y + kRoom, bounds.max.y);
    const std::array corners = {Vec2{left, bottom}, Vec2{right, bottom}, Vec2{left, top}, Vec2{right, top}};
    // Takes the corner with the shortest detour. From (-4, 0) to (3, 0) that is (-2.5, -1.5), with
    // about 7.8 units in all against 8.2 by way of (2.5, -1.5).
    return *std::ranges::min_element(corners, {},
                                     [from, to](Vec2 corner) { return Distance(from, corner) + Distance(corner, to); });
}

// ---- One member

void GuildPlaygroundHero::Init(const PlaygroundMap& newMap, float speed)
{
    map = newMap;
    moveSpeed = speed;
    animator = object->GetBelow<Animator>();
    trLook = object->FindBelow("spr");
    // Comes after the animator is found, because Stand plays the idle animation on it. The random
    // wait keeps the heroes from all setting out together.
    Stand(0.5f, 2);
}

// Spawn calls this for a figure that it keeps. A hero on his way is left alone, so a guild update
// doesn't interrupt his walk.
void GuildPlaygroundHero::ResetMove()
{
    if (isIdle)
        idleTimer = MainUiHelper::GetRandom(0.0f, 0.3f);
}

void GuildPlaygroundHero::ShowSpeechBubble(const std::string& message)
{
    // The bubble is made with the first message and reused for later ones. If it couldn't be made,
    // the next message tries again.
    if (!efTalk)
        if (const Ref<Object> bubble = Instantiate("Ef_Talk", object))
            efTalk = bubble->Get<Ef_Talk>();
    if (efTalk)
        efTalk->SetText(message);
}

void GuildPlaygroundHero::Stand(float atLeast, float atMost)
{
    isIdle = true;
    idleTimer = MainUiHelper::GetRandom(atLeast, atMost);
    if (animator)
        animator->Play("Idle");
}

void GuildPlaygroundHero::PickTarget()
{
    targetPos = map.RandomPlace();
    // Needs the new targetPos, so the target is drawn first. An empty result also clears a corner
    // left over from a walk that was broken off.
    cornerWaypoint = map.CornerOnWay(object->LocalPosition(), targetPos);
    isIdle = false;
    if (animator)
        animator->Play("Move");
}

void GuildPlaygroundHero::OnFrame()
{
    const float seconds = Time::RealDelta();
    if (!isIdle)
        Walk(seconds);
    else if ((idleTimer -= seconds) <= 0)
        PickTarget();
}

void GuildPlaygroundHero::Walk(float seconds)
{
    const Vec2 place = object->LocalPosition();
    // While a corner is set he heads for it, and after that for the target itself.
    const Vec2 way = cornerWaypoint.value_or(targetPos) - place;
    const float left = way.Length();
    // Checked before the division by left below, which would fail at distance zero. Reaching the
    // corner merely drops it, and the next frame turns to the target; reaching the target starts a
    // rest.
    if (left < kArrived) {
        if (cornerWaypoint)
            cornerWaypoint.reset();
        else
            Stand(1, 4);
        return;
    }
    // Dividing by left makes the step's length depend on speed and time alone. With way (3, 4),
    // speed 1 and 0.02 seconds the step is (0.012, 0.016).
    const Vec2 next = place + way * (moveSpeed * seconds / left);
    // One corner doesn't always suffice: from (-2.5, -1.5) to (3, 0) the way still enters the
    // obstacle. He stops in front of it, and after a short rest PickTarget chooses another goal.
    if (map.IsBlocked(next)) {
        Stand(0.3f, 0.8f);
        return;
    }
    object->SetLocalPosition({std::clamp(next.x, map.bounds.min.x, map.bounds.max.x),
                              std::clamp(next.y, map.bounds.min.y, map.bounds.max.y)});
    if (trLook)
        trLook->SetMirrored(way.x < 0);
}

// ---- All of them

bool GuildPlayground::IsOnline(const std::string& lastLogin, DateTime now)
{
    const std::optional<DateTime> utc = DateTime::Parse(lastLogin);
    // A login that can't be parsed counts as offline. Exactly 30 minutes still counts as online,
    // 31 does not.
    return utc && (now - ServerManager::ConvertToKr(*utc)).TotalMinutes() <= kOnlineMinutes;
}

void GuildPlayground::OnCreated()
{
    ChatManager::instance().OnMessageReceived.Add(this, [this](const ChatMessageData& message) { Talk(message); });
}

void GuildPlayground::OnEnabled()
{
    EventManager::Listen(UEventType::GuildChanged, this, &GuildPlayground::Spawn);
    EventManager::Listen(UEventType::GuildInfoUpdated, this, &GuildPlayground::Spawn);
    Spawn();
}

void GuildPlayground::Spawn()
{
    // The old figures are moved aside and those still wanted are moved back, so whatever remains
    // in before at the end is to be destroyed. Without a guild that is all of them.
    std::map<std::string, Figure> before = std::exchange(playgroundHeroes, {});
    if (const GuildInfo* guild = GuildCache::Get())
        for (const auto& [nickname, look] : guild->memberActivities) {
            const auto* login = FindValue(guild->memberLastLogins, nickname);
            if (look.hero < 1 || !login || !IsOnline(*login, ServerClock::Now()))
                continue;
            const auto old = before.find(nickname);
            // A figure is reused while hero and skin are the same, which keeps its place and its
            // walk. Otherwise Make builds a new one and the old one stays in before.
            if (old != before.end() && old->second.mover && old->second.hero == look.hero &&
                old->second.skin == look.sk) {
                old->second.mover->ResetMove();
                // Extracting takes the entry out of before, which saves the figure from the loop
                // below.
                playgroundHeroes.insert(before.extract(old));
            } else if (const Ref<GuildPlaygroundHero> mover = Make(nickname, look))
                playgroundHeroes[nickname] = {mover, look.hero, look.sk};
        }
    for (const auto& [nickname, gone] : before)
        if (gone.mover)
            Destroy(gone.mover->object);
}

Ref<GuildPlaygroundHero> GuildPlayground::Make(const std::string& nickname, const GuildMemberActivity& look)
{
    const Ref<Object> figure =
        object->Get<FigureView>()->Add(UnitHelper::GetResourceName(static_cast<UnitType>(look.hero), look.sk));
    if (!figure)
        return nullptr;
    if (auto* fighter = figure->Get<Walker>())
        fighter->SetPreview();
    if (Hero* hero = figure->Get<Hero>())
        hero->EquipPreview(static_cast<ItemType>(look.mw), static_cast<ItemType>(look.sw), {});
    Remove(figure->Get<BattleEntity>());
    if (const Ref<Object> label = Instantiate("GuildFigureName", figure))
        label->Get<Label>()->text = nickname;
    // The map is a local value; Init stores its own copy in the hero.
    const PlaygroundMap map;
    figure->SetLocalPosition(map.RandomPlace());
    auto& mover = figure->Add<GuildPlaygroundHero>();
    mover.Init(map, MainUiHelper::GetRandom(0.5f, 1.5f));
    return &mover;
}

void GuildPlayground::Talk(const ChatMessageData& message)
{
    // Members without a figure are passed over, as are system lines, even if their nickname
    // matches one.
    const auto* figure = FindValue(playgroundHeroes, message.nickname);
    if (!message.isSystem && figure && figure->mover)
        figure->mover->ShowSpeechBubble(message.message);
}
