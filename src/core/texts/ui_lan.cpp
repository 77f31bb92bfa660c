/*
 * Looks the key up in the text table on creation; the asset check resolves it through the same
 * fallback, in For.
 */
#include "core/texts/ui_lan.h"

#include "engine/text/label.h"
#include "rules/text/lan.h"

const AtStart uiLan{[] { Types::Add<UiLan>(); }};

std::string TextKey::Fault(Object& owner) const
{
    return Lan::Has(For(owner)) ? "" : "no such text key: " + For(owner);
}

void UiLan::Describe(TypeBuilder<UiLan>& type)
{
    FIELDS(type, key);
}

void UiLan::OnCreated()
{
    if (Label* label = object->Get<Label>())
        label->text = Lan::Get(key.For(*object));
}
