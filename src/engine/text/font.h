// Font: an ordered list of faces; a character is shown by the first one that has it. assets/settings/Fonts.xml lists
// all fonts.
#pragma once

#include "engine/templates/value.h"
#include "engine/text/face.h"

struct FontFace
{
    std::string name; // "JP", "SC" and "TC" follow the language; most need none
    const Face* regular = nullptr;
    const Face* bold = nullptr;
};

// Puts the faces with these names in this order, all of them at the place of the first one; the others stay in theirs.
void OrderFaces(std::vector<FontFace>& faces, const std::vector<std::string>& names);

struct Font
{
    std::string name;
    std::vector<FontFace> faces;

    const FontFace* FaceFor(char32_t character) const; // none when no face has it
};

namespace Fonts {

const Font* Default(); // the first one of the list
const Font* Find(std::string_view name);

// Applies OrderFaces to every font; labels lay their texts out anew. Chinese and Japanese write some characters
// differently under one code, so this decides whose forms a reader sees.
void Order(const std::vector<std::string>& names);
uint32_t Version(); // changes with the order

} // namespace Fonts

template <>
struct ValueText<const Font*>
{
    static bool Read(std::string_view text, const Font*& value) { return (value = Fonts::Find(text)); }
};
