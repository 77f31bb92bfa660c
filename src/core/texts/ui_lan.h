// UiLan: puts the text of a key into the label of its object, once, in the chosen language. Without a key it takes the
// object's name.
#pragma once

#include "engine/objects/component.h"

struct TextKey
{
    std::string text;

    std::string Fault(Object& owner) const; // for the asset check
    const std::string& For(const Object& owner) const { return text.empty() ? owner.name : text; }
};
template <>
struct ValueText<TextKey>
{
    static bool Read(std::string_view text, TextKey& key)
    {
        key.text = text;
        return true;
    }
};

class UiLan : public Component
{
public:
    TextKey key;

    static void Describe(TypeBuilder<UiLan>& type);

    void OnCreated() override;
};
