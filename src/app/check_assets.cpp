#include "app/check_assets.h"

#include "core/assets/atlas_loader.h"
#include "core/assets/portraits.h"
#include "engine/animation/clip.h"
#include "engine/assets/sprites.h"
#include "engine/templates/template.h"
#include "rules/checks/data_check.h"

#include <iostream>

int CheckAssets()
{
    ArtLookup art;
    art.hasSprite = [](const SpriteName& sprite) {
        return Portraits::IsPortrait(sprite.name) || AtlasLoader::GetSprite(sprite);
    };
    std::vector<Problem> problems = CheckData(art);
    for (Problem& problem : Templates::CheckAll())
        problems.push_back(std::move(problem));
    for (const std::string& set : ClipSet::Names())
        if (const std::string& fault = ClipSet::Find(set).fault; !fault.empty())
            problems.push_back({"animations/" + set + ".xml", 0, fault});
    for (const std::filesystem::path& file : Sprites::Unreadable())
        problems.push_back({file, 0, "this picture cannot be read"});

    for (const Problem& problem : problems)
        std::cout << problem.file << ":" << problem.line << ": " << problem.text << "\n";
    std::cout << problems.size() << " faults\n";
    return problems.empty() ? 0 : 1;
}
