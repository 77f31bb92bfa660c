/*
 * Reads the shared colours once from the "ResourceList" settings: Instance takes them as texts
 * through ColorTexts, and Read turns each list into colours.
 */
#include "core/assets/resource_list.h"

#include "engine/assets/text_asset.h"
#include "engine/templates/value.h"

namespace {

struct ColorTexts // as the file has them: "#RRGGBB"
{
    std::vector<std::string> colorsOff, colorsOn, colorsBg, colorsGrade;
    RECORD(colorsOff, colorsOn, colorsBg, colorsGrade);
};

std::vector<Color> Read(const std::vector<std::string>& texts)
{
    // Sized in advance, so a text that is no colour is logged but keeps its slot, and the colours
    // after it keep their indexes.
    std::vector<Color> colors(texts.size());
    for (size_t i = 0; i < texts.size(); ++i)
        if (!ValueText<Color>::Read(texts[i], colors[i]))
            LogBadSettings("ResourceList", "\"" + texts[i] + "\" is no colour");
    return colors;
}

} // namespace

const ResourceList& ResourceList::Instance()
{
    static const ResourceList list = [] {
        const auto texts = ReadSettings<ColorTexts>("ResourceList");
        return ResourceList{Read(texts.colorsOff), Read(texts.colorsOn), Read(texts.colorsBg), Read(texts.colorsGrade)};
    }();
    return list;
}
