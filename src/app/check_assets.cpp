#include "app/check_assets.h"

#include "core/assets/atlas_loader.h"
#include "core/assets/portraits.h"
#include "engine/animation/clip.h"
#include "engine/assets/sprites.h"
#include "engine/templates/template.h"
#include "engine/text/font.h"
#include "rules/checks/data_check.h"

#include <iostream>

int CheckAssets()
{
    ArtLookup art;
    // The table check gets these two lookups to ask whether a template or picture that a table
    // names exists. A portrait is accepted by its name, and other sprites have to be found in an
    // atlas.
    art.hasTemplate = Templates::Has;
    art.hasSprite = [](const SpriteName& sprite) {
        return Portraits::IsPortrait(sprite.name) || AtlasLoader::GetSprite(sprite);
    };
    std::vector<Problem> problems = CheckData(art);
    for (Problem& problem : Templates::CheckAll())
        problems.push_back(std::move(problem));
    for (const std::string& set : ClipSet::Names())
        if (const ClipSet& clips = ClipSet::Find(set); !clips.fault.empty())
            problems.push_back({"animations/" + set + ".xml", clips.line, clips.fault});
    if (Fonts::Default()->faces.empty())
        problems.push_back({"settings/Fonts.xml", 0, "no text can be shown without a face"});
    for (const std::filesystem::path& file : Sprites::Unreadable())
        problems.push_back({file, 0, "this picture cannot be read"});

    for (const Problem& problem : problems)
        std::cout << problem.file << ":" << problem.line << ": " << problem.text << "\n";
    std::cout << problems.size() << " faults\n";
    // A single fault is enough for exit code 1, so a script can stop on it.
    return problems.empty() ? 0 : 1;
}
