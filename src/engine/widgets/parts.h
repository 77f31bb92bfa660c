// Changes to parts that a layout may leave out: nothing happens on an empty reference.
#pragma once

#include "engine/text/label.h"
#include "engine/widgets/image.h"

inline void Show(Object* part, bool show)
{
    if (part)
        part->SetActive(show);
}
inline void Show(Component* part, bool show) // its object
{
    if (part)
        part->object->SetActive(show);
}
inline void SetText(Label* label, std::string text)
{
    if (label)
        label->text = std::move(text);
}
inline void SetSprite(Image* image, SpriteRef sprite)
{
    if (image)
        image->sprite = sprite;
}
