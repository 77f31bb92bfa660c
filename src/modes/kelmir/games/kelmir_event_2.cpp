/*
 * Deals the pictures, shows them for a while and then judges the cards that the hero turns, two at
 * a time. A card's collider is its state: while it is on, the hero can start the card's timer by
 * stepping on it, and automatic play may choose it. OnTimerEnd queues a turned card in
 * _successList, and Judge takes pairs from the front until FailCount reaches zero. When time runs
 * out first, the pairs still missing set the size of the curse.
 */
#include "modes/kelmir/games/kelmir_event_2.h"

#include "battle/fighters/battle_entity.h"
#include "battle/roster/unit_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/drawing/sprite.h"
#include "engine/physics/collider.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "field/records/team.h"

#include <fmt/format.h>

const AtStart kelmirEvent2{[] { Types::Add<Event_2_Object, Kelmir_Event_2>(); }};

namespace {

constexpr float kPreview = 5, kJudging = 0.4f; // seconds
constexpr float kCurseOfPair = 1.1f;
constexpr Vec2 kBesideCards{0, 4.8f};
constexpr float kCrowd = 1.3f; // radius of where the hero's team waits

} // namespace

// ---- A card

void Event_2_Object::Describe(TypeBuilder<Event_2_Object>& type)
{
    type.Base<Event_Object>();
    type.Field("collider", &Event_2_Object::_collider2D);
    FIELDS(type, icon);
}

void Event_2_Object::SetType(int newType)
{
    type = newType;
    icon->sprite = AtlasLoader::GetSprite(AtlasType::Map, fmt::format("Object_Rank2_Card_{}", type));
}

void Event_2_Object::Success(bool pair)
{
    isSuccess = pair;
    // A failed card can be stepped on again; a found one stays off and so drops out of
    // Check_Hero_Auto's choice as well.
    EnableCollider(!pair);
    PlayAnim(pair ? "Success" : "Fail");
}

void Event_2_Object::EnableCollider(bool enable)
{
    _collider2D->SetEnabled(enable);
}

bool Event_2_Object::IsEnabled() const
{
    return _collider2D->Enabled();
}

void Event_2_Object::OnTriggerEnter(Collider&, Collider& other)
{
    if (other.object->tag == "Hero")
        StartTimer(true);
}

void Event_2_Object::OnTriggerExit(Collider&, Collider& other)
{
    if (other.object->tag == "Hero")
        StartTimer(false);
}

// ---- The game

void Kelmir_Event_2::Describe(TypeBuilder<Kelmir_Event_2>& type)
{
    FIELDS(type, l_object_up, l_object_down);
}

void Kelmir_Event_2::OnCreated()
{
    all = l_object_up;
    all.insert(all.end(), l_object_down.begin(), l_object_down.end());
    for (const Ref<Event_2_Object>& card : all) {
        // Nothing can be turned before Flip's preview is over.
        card->EnableCollider(false);
        card->SetOnTimerEnd([this, card] { OnTimerEnd(*card); });
    }
}

void Kelmir_Event_2::Show()
{
    Kelmir_Event::Show();
    // Each half is dealt from the same pictures, so a card's partner lies in the other half;
    // Check_Hero_Auto relies on this.
    Deal(l_object_up);
    Deal(l_object_down);
    for (BattleEntity* unit : UnitManager::GetUnits(kPlayer)) // they would cover pictures
        unit->Teleport(kBesideCards + (unit == UnitManager::GetHero() ? Vec2{} : Random::InDisc() * kCrowd));
}

// Pictures 1 to 4 lie on the first four cards, 5 to 8 on the others.
void Kelmir_Event_2::Deal(const Cards& half)
{
    std::vector<int> pools[] = {{1, 2, 3, 4}, {5, 6, 7, 8}};
    for (size_t i = 0; i < half.size(); ++i) {
        std::vector<int>& pool = pools[i < 4 ? 0 : 1];
        // Drawn without return, so no picture repeats within a half: if index 2 comes up in {1, 2,
        // 3, 4}, the card gets 3 and {1, 2, 4} remain.
        const auto drawn = pool.begin() + Random::Int(0, static_cast<int>(pool.size()));
        half[i]->SetType(*drawn);
        pool.erase(drawn);
    }
}

void Kelmir_Event_2::Flip()
{
    for (const Ref<Event_2_Object>& card : all)
        card->PlayAnim("Idle_Flip");
    After(this, kPreview, [this] {
        onReady();
        for (const Ref<Event_2_Object>& card : all) {
            card->PlayAnim("Open_Flip");
            card->EnableCollider(true);
        }
        // Comes after the loop, since it passes over cards whose collider is off.
        Check_Hero_Auto();
    });
}

void Kelmir_Event_2::OnTimerEnd(Event_2_Object& card)
{
    // Keeps the same card from being turned a second time before it is judged.
    card.EnableCollider(false);
    card.PlayAnim("Idle_Flip");
    Sound_Manager::Play_Sound("Buff_Select");
    _successList.emplace_back(&card);
    NextChoice();
    After(this, kJudging, [this] {
        if (object->ActiveSelf()) // the time may be up
            Judge();
    });
}

// Of three cards, turned in quick succession, the last one waits for its own partner.
void Kelmir_Event_2::Judge()
{
    // Runs once for each turned card; after a single one it only sends the hero on to a second.
    if (_successList.size() >= 2) {
        const bool pair = _successList[0]->GetType() == _successList[1]->GetType();
        _successList[0]->Success(pair);
        _successList[1]->Success(pair);
        _successList.erase(_successList.begin(), _successList.begin() + 2);
        _successCnt += pair;
        Toast(pair ? "Event_1_Correct" : "Event_1_Incorrect");
        if (FailCount() == 0) {
            onEnd(true);
            return;
        }
    }
    Check_Hero_Auto();
}

int Kelmir_Event_2::FailCount() const
{
    // With 16 cards there are 8 pairs; after 3 found ones 5 are left.
    return static_cast<int>(all.size()) / 2 - _successCnt;
}

float Kelmir_Event_2::GetCurse(bool) const
{
    // Ignores who won: 5 missing pairs give 5 * 1.1 = 5.5, and none give 0, which
    // Map_Kelmir_Event::Finish takes as no curse.
    return kCurseOfPair * static_cast<float>(FailCount());
}

// It remembers no pictures: any card of the other half, or the nearest one to begin with.
void Kelmir_Event_2::Check_Hero_Auto()
{
    Cards from = all;
    const bool isSecond = !_successList.empty();
    if (isSecond)
        from = std::ranges::count(l_object_up, _successList[0].Get(), &Ref<Event_2_Object>::Get) ? l_object_down
                                                                                                 : l_object_up;
    std::erase_if(from, [](const Ref<Event_2_Object>& card) { return !card->IsEnabled(); });
    if (from.empty())
        return;
    const Vec2 hero = UnitManager::GetHeroPosition();
    const auto distance = [hero](const Ref<Event_2_Object>& card) { return Distance(card->object->Position(), hero); };
    // While the other half is still complete with 8 cards, this guess finds the partner once in 8
    // times.
    const auto chosen = isSecond ? from.begin() + Random::Int(0, static_cast<int>(from.size()))
                                 : std::ranges::min_element(from, {}, distance);
    WalkTo((*chosen)->object->Position());
}
