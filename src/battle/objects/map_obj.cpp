/*
 * Shows, animates and hides things laid on the map, so that they can be used again. Show records
 * the kind and switches the object on; ShowScale and ShowUp play an entrance and call back at its
 * end. Hide resets the object and gives it back to MapObjManager, which finds it under the kind
 * that Show recorded.
 */
#include "battle/objects/map_obj.h"

#include "battle/objects/map_obj_manager.h"
#include "engine/navigation/navigation.h"
#include "engine/random/random.h"

void MapObj::Show(MapObjType type, const Appearance&)
{
    _mapObjType = type;
    object->SetActive(true);
}

void MapObj::Hide()
{
    ++life;
    Tween::KillAll(object); // or they would go on in the next life
    object->SetLocalScale(1);
    object->SetActive(false);
    MapObjManager::Return(*this);
}

void MapObj::ShowScale(Callback shown)
{
    object->SetLocalScale(0.01f);
    Sequence(object)
        .Append(Tween::Scale(object, 1.2f, 0.25f))
        .Append(Tween::Scale(object, 1, 0.05f))
        .OnComplete(std::move(shown));
}

void MapObj::ShowUp(const Appearance& appearance, const Hop& hop, Callback landed)
{
    // An entrance that still runs is finished first, so that the new hop starts from a settled
    // place.
    Tween::CompleteAll(object);
    object->SetLocalScale(1);

    // Drops hop only sideways, in turn to the left and to the right, each a little differently.
    const int total = std::max(appearance.total, 1);
    const float angle =
        360.0f / static_cast<float>(total) * static_cast<float>(appearance.index) + Random::Float(-10, 10);
    const float toSide = Vec2::FromAngle(angle).x * (total >= 2 && appearance.index % 2 == 0 ? -1.0f : 1.0f);
    const float dx = Random::Float(hop.minRadius, hop.maxRadius) * toSide;
    const float range = hop.maxRadius - hop.minRadius;
    // A slanted angle can bring dx below minRadius, hence the clamp. With radii 1 and 3 and dx =
    // -2, far is 0.5 and the hop lasts about 1.075 times its duration.
    const float far = range > 0 ? std::clamp((std::abs(dx) - hop.minRadius) / range, 0.0f, 1.0f) : 0;

    const float d = Random::Float(0.95f, 1.05f) * (0.9f + 0.35f * far) * hop.duration;
    const float wait = Random::Float(0, 0.07f);
    // Where the hero can walk: not behind the fence, nor inside an obstacle.
    const Vec2 wanted = GetPos() + Vec2{dx, 0};
    const Vec2 place = Navigation::Nearest(wanted, hop.maxRadius + 1).value_or(wanted);
    Sequence(object)
        .Wait(wait)
        .Append(Tween::Scale(object, 1.12f, 0.35f * d).Ease(Ease::OutCubic))
        .Join(Tween::Jump(object, place, (0.95f + 0.2f * far) * hop.height, 1, d).Ease(Ease::OutCubic))
        .Insert(wait + 0.9f * d, Tween::Scale(object, {1.1f, 0.9f}, 0.12f * d).Ease(Ease::InCubic))
        .Append(Tween::Scale(object, 1, 0.28f * d).Ease(Ease::OutBack))
        .OnComplete(std::move(landed));
}
