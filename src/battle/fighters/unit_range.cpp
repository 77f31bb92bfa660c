#include "battle/fighters/unit_range.h"

#include "engine/physics/physics.h"

const AtStart unitRange{[] { Types::Add<UnitRange>(); }};

void UnitRange::Describe(TypeBuilder<UnitRange>& type)
{
    FIELDS(type, rangeSprite);
}

void UnitRange::OnCreated()
{
    range = object->Get<Collider>();
    ShowRange(false);
}

void UnitRange::SetCallBack(Callback onEnter, Callback onExit)
{
    entered = std::move(onEnter);
    left = std::move(onExit);
}

void UnitRange::SetActive(bool active)
{
    range->SetEnabled(active);
}

bool UnitRange::IsRangeActive() const
{
    return range->Enabled();
}

void UnitRange::ShowRange(bool show)
{
    rangeSprite->SetActive(show);
}

bool UnitRange::Contains(const Collider* other) const
{
    if (!ActiveAndEnabled() || !range || !other)
        return false;
    // A fighter on the rim has entered, but measured again it may stand a hair's breadth outside. If it were dropped
    // for that, the circle wouldn't report it again while it stays.
    constexpr float kRim = 0.01f;
    const auto distance = Physics::Distance(*range, *other);
    return distance && *distance <= kRim;
}

void UnitRange::ExcludeLayer(LayerMask layers)
{
    range->SetExcludes(layers);
}

void UnitRange::OnTriggerEnter(Collider&, Collider& other)
{
    if (entered)
        entered(other);
}

void UnitRange::OnTriggerExit(Collider&, Collider& other)
{
    if (left)
        left(other);
}
