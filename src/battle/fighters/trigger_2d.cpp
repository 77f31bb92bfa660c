/*
 * Hands a collider's trigger events on to callbacks that other code sets; Stay2D adds one for
 * contacts that last.
 */
#include "battle/fighters/trigger_2d.h"

const AtStart trigger2d{[] { Types::Add<Stay2D, Trigger2D>(); }};

void Trigger2D::Describe(TypeBuilder<Trigger2D>& type)
{
    OPTIONAL_FIELDS(type, _collider);
}

void Trigger2D::OnCreated()
{
    // A collider set in the data wins; the object's own is the fallback.
    if (!_collider)
        _collider = object->Get<Collider>();
}

void Trigger2D::SetCallBack(Callback enter, Callback exit)
{
    onTriggerEnter2D = std::move(enter);
    onTriggerExit2D = std::move(exit);
}

void Trigger2D::OnAndOff()
{
    EnableTrigger(false);
    EnableTrigger(true);
}

// Callbacks may set others: each runs from a copy.
void Trigger2D::OnTriggerEnter(Collider&, Collider& other)
{
    if (const Callback call = onTriggerEnter2D)
        call(other);
}

void Trigger2D::OnTriggerExit(Collider&, Collider& other)
{
    if (const Callback call = onTriggerExit2D)
        call(other);
}

void Stay2D::SetStayCallBack(Callback stay, Callback exit)
{
    onTriggerStay2D = std::move(stay);
    // The empty enter callback replaces any set before, so staying and leaving are what gets
    // reported.
    SetCallBack({}, std::move(exit));
}

void Stay2D::OnTriggerStay(Collider&, Collider& other)
{
    if (const Callback call = onTriggerStay2D)
        call(other);
}
