/*
 * Draws the village of the current preset and lets its companions wander. A change of the
 * inventory just sets a flag, and the next frame rebuilds the view from the preset and the save.
 * Kelmir_World looks up the parts, shares the companions out and gives each place its body, its
 * share and its lock. A place makes its companions anew when that share differs; from then on each
 * one moves by its own timer. Zooming scales the content of the scroll view.
 */
#include "lobby/kelmir/kelmir_world.h"

#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "engine/animation/animator.h"
#include "engine/random/random.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/rect_transform.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"

const AtStart kelmirWorld{[] { Types::Add<Kelmir_World, LobbyKelmir_Body, LobbyKelmir_Creature>(); }};

namespace {

constexpr Color kOpenRoad{0.93f, 0.82f, 0.6f, 1}, kLockedRoad{99 / 255.0f, 99 / 255.0f, 99 / 255.0f, 1};
constexpr float kLvSize = 70; // of "Lv." beside its number, in percent

// An id that the save does not hold gives None, which callers treat as an empty place.
KelmirType TypeOfPart(int64_t partId)
{
    const KelmirData::Kelmir* part = KelmirData::info().GetKelmir(partId);
    return part ? part->t : KelmirType::None;
}

Vec2 RandomPoint(const Rect& area)
{
    return {Random::Float(area.min.x, area.max.x), Random::Float(area.min.y, area.max.y)};
}

} // namespace

// ---- A companion

void LobbyKelmir_Creature::SetBody(KelmirType type, const Rect& newGround)
{
    // Must come before ChangeState, which picks the first target from this ground.
    ground = newGround;
    object->SetLocalPosition(RandomPoint(ground));
    creature = Instantiate(ChartManager::GetData(Chart::Chart_Kelmir, type, "Prefab"), object);
    // Without a prefab the object still wanders, unseen, which is why ChangeState checks the
    // animator and the figure.
    if (!creature)
        return;
    creature->SetLocalPosition({});
    animator = creature->Get<Animator>();
    ChangeState(State::Idle);
}

void LobbyKelmir_Creature::OnFrame()
{
    constexpr float kSpeed = 1, kShortest = 2, kLongest = 4;
    stateTimer += Time::Delta();
    // The limit is drawn anew in each frame: at 2.5 seconds about one frame in four ends the
    // state, and past 4 seconds all do. Idle is followed by Move; Move ends in Idle half the time
    // and otherwise goes on to a new target.
    if (stateTimer > Random::Float(kShortest, kLongest))
        ChangeState(state == State::Move && Random::Float(0, 1) > 0.5f ? State::Idle : State::Move);
    if (state != State::Move)
        return;
    const Vec2 way = targetPosition - object->LocalPosition();
    // Capped by the way that is left, so a companion stops on its target and does not swing around
    // it. There the step is 0, and no vector without length is normalized.
    const float step = std::min(kSpeed * Time::Delta(), way.Length());
    if (step > 0)
        object->SetLocalPosition(object->LocalPosition() + way.Normalized() * step);
}

void LobbyKelmir_Creature::ChangeState(State newState)
{
    state = newState;
    stateTimer = 0;
    targetPosition = RandomPoint(ground);
    if (animator)
        animator->Play(state == State::Move ? "Move" : "Idle");
    if (creature && state == State::Move)
        creature->SetMirrored(targetPosition.x < object->LocalPosition().x);
}

// ---- A place

void LobbyKelmir_Body::Describe(TypeBuilder<LobbyKelmir_Body>& type)
{
    FIELDS(type, sprKelmir, trCreature, oLock, tLockLv);
}

void LobbyKelmir_Body::SetBody(KelmirType type)
{
    sprKelmir->sprite =
        AtlasLoader::GetSprite(type == KelmirType::None ? SpriteName{AtlasType::Kelmir, "Kelmir_Empty_1"}
                                                        : KelmirHelper::GetKelmirSprite(type));
}

// Companions that stay are not made anew, so they walk on.
void LobbyKelmir_Body::SetCreature(std::vector<KelmirType> types)
{
    // The order counts as well: the same companions in another order are made anew.
    if (types == creatures)
        return;
    creatures = std::move(types);
    Object& place = *trCreature->object;
    // Relies on Destroy taking the child out of Children at once; otherwise the loop would not
    // end.
    while (!place.Children().empty())
        Destroy(place.Children().back());
    const Rect area = LocalRect(place);
    // From units of the view to those of the world: at a scale of 50, a rectangle 100 wide gives a
    // ground 2 wide.
    const Rect ground{area.min * (1 / trCreature->scale), area.max * (1 / trCreature->scale)};
    for (const KelmirType type : creatures)
        NewObject("creature", &place).Add<LobbyKelmir_Creature>().SetBody(type, ground);
}

void LobbyKelmir_Body::UpdateUi(int unlockLevel, bool isLocked)
{
    tLockLv->text = MainUiHelper::GetLvString(unlockLevel, kLvSize);
    oLock->SetActive(isLocked);
}

// ---- The village

void Kelmir_World::Describe(TypeBuilder<Kelmir_World>& type)
{
    FIELDS(type, view, imgHero, listBodies, roads);
}

void Kelmir_World::OnEnabled()
{
    isNeedUpdate = true;
    EventManager::Listen(UEventType::InventoryChanged, this, &Kelmir_World::UpdateKelmir);
}

void Kelmir_World::OnFrame()
{
    // The flag is cleared before the update, so a change reported during it is kept for the next
    // frame.
    if (std::exchange(isNeedUpdate, false))
        UpdateUi();
}

void Kelmir_World::UpdateUi()
{
    const UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    imgHero->sprite =
        AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(preset.heroType, preset.GetSkinID(preset.heroType)));

    // Ids without a part are left out, so they take no share of a place.
    std::vector<KelmirType> walking;
    for (const int64_t partId : preset.creatures)
        if (const KelmirType type = TypeOfPart(partId); type != KelmirType::None)
            walking.push_back(type);
    // The companions are shared out among the open places, also those without a body.
    const std::span<const int> levels = KelmirHelper::dictKelmirUnLockLv(KelmirSort::Kelmir);
    const int open = KelmirHelper::GetEquipAbleCount(KelmirSort::Kelmir, HeroData::info().GetAccountLv());
    const std::vector<int> shares = MainUiHelper::DistributeProjectiles(static_cast<int>(walking.size()), open);
    auto next = walking.begin();
    for (size_t number = 0; number < listBodies.size(); ++number) {
        LobbyKelmir_Body& place = *listBodies[number];
        // With five companions and shares of 2, 2 and 1, the places take numbers 0 to 1, 2 to 3
        // and 4. Places beyond the shares get an empty range. The shares must not add up to more
        // than there are companions, or the range would run past the end.
        const auto end = next + (number < shares.size() ? shares[number] : 0);
        place.SetBody(number < preset.kelmirs.size() ? TypeOfPart(preset.kelmirs[number]) : KelmirType::None);
        place.SetCreature({next, end});
        const bool isLocked = static_cast<int>(number) >= open;
        // The levels and the roads need an entry for each place in listBodies; a preset with fewer
        // bodies is fine.
        place.UpdateUi(levels[number], isLocked);
        roads[number]->color = isLocked ? kLockedRoad : kOpenRoad;
        next = end;
    }
}

void Kelmir_World::ResetCamera()
{
    constexpr float kMiddle = 0.5f;
    // Size first: SetSize puts the old position back, which the last line then replaces with the
    // middle.
    SetSize(kMiddle);
    view->Stop();
    view->SetPosition({kMiddle, kMiddle});
}

// As a camera does whose view is 18 units high in the middle, and 6 more or less at the ends.
void Kelmir_World::SetSize(float zoom)
{
    // Zoom 0 gives 18 / 12 = 1.5, 0.5 gives 1, and 1 gives 18 / 24 = 0.75. The position is read
    // before scaling and set again after it, so that the view stays on the same spot.
    constexpr float kSize = 18, kRange = 12;
    const Vec2 position = view->Position();
    view->content->object->SetLocalScale(kSize / (kSize + kRange * zoom - kRange / 2));
    view->SetPosition(position);
}
