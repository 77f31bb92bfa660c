/*
 * Forwards a collider's enter, stay and exit events to stored callbacks, with Stay2D relying on
 * Trigger2D for enter and exit.
 */
#include "field/ground/trigger_2d.h"

#include "engine/call.h"

const AtStart trigger2d{[] { Types::Add<Stay2D, Trigger2D>(); }};

void Trigger2D::Describe(TypeBuilder<Trigger2D>& type)
{
    OPTIONAL_FIELDS(type, _collider);
}

void Trigger2D::OnCreated()
{
    if (!_collider)
        _collider = object->Get<Collider>();
}

void Trigger2D::SetCallBack(Callback enter, Callback exit)
{
    // Both are replaced together, so leaving out `exit` drops the former one.
    onTriggerEnter2D = std::move(enter);
    onTriggerExit2D = std::move(exit);
}

void Trigger2D::OnAndOff()
{
    EnableTrigger(false);
    EnableTrigger(true);
}

void Trigger2D::OnTriggerEnter(Collider&, Collider& other)
{
    Call(onTriggerEnter2D, other);
}

void Trigger2D::OnTriggerExit(Collider&, Collider& other)
{
    Call(onTriggerExit2D, other);
}

void Stay2D::SetStayCallBack(Callback stay, Callback exit)
{
    onTriggerStay2D = std::move(stay);
    // The empty enter callback removes one set earlier.
    SetCallBack({}, std::move(exit));
}

void Stay2D::OnTriggerStay(Collider&, Collider& other)
{
    Call(onTriggerStay2D, other);
}
