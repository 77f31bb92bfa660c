/*
 * Looks up sounds by name in a table that is read on the first call and kept from then on.
 */
#include "core/sound/sound_data.h"

#include "engine/assets/text_asset.h"
#include "engine/device/log.h"

#include <map>

namespace {

struct File
{
    std::vector<SoundInfo> listData;
    RECORD(listData);
};

} // namespace

const SoundInfo* SoundData::Find(std::string_view name)
{
    static auto sounds = [] {
        std::map<std::string, std::optional<SoundInfo>, std::less<>> table;
        // Of two entries with the same name the first stays, as emplace doesn't replace.
        for (SoundInfo& sound : ReadSettings<File>("SoundData").listData)
            table.emplace(sound.name, std::move(sound));
        return table;
    }();
    auto found = sounds.find(name);
    if (found == sounds.end()) {
        Log::Error("The sound table lacks \"{}\"", name);
        // The empty entry makes later calls find the name and return null without another log
        // line.
        found = sounds.emplace(name, std::nullopt).first;
    }
    return found->second ? &*found->second : nullptr;
}
