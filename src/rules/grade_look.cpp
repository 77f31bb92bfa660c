/*
 * Builds a grade's display name, plain or bracketed in colour, and parses its colour; an empty
 * name key gives empty text.
 */
#include "rules/grade_look.h"

#include "engine/templates/value.h"
#include "rules/text/lan.h"

std::string GradeLook::GetName() const
{
    return *name ? Lan::Get(name) : "";
}

std::string GradeLook::GetNameWithColor() const
{
    return std::string("<color=") + color + ">[" + GetName() + "]</color>";
}

Color GradeLook::GetColor() const
{
    Color made;
    ValueText<Color>::Read(color, made);
    return made;
}
