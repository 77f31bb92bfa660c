/*
 * Searches upwards for a folder named "assets" when the root is first needed and keeps the answer
 * for the whole run; the setter overwrites that same stored path.
 */
#include "engine/assets/asset_root.h"

namespace fs = std::filesystem;

namespace {

fs::path FindUpwards(fs::path folder)
{
    for (;; folder = folder.parent_path()) {
        if (fs::is_directory(folder / "assets"))
            return folder / "assets";
        // The topmost folder and an empty path are their own parents, which ends the loop.
        if (folder == folder.parent_path())
            return {};
    }
}

fs::path FindRoot()
{
    std::error_code none; // there is no link to the program outside Linux
    const fs::path program = fs::read_symlink("/proc/self/exe", none);
    const fs::path beside = FindUpwards(program.parent_path());
    return beside.empty() ? FindUpwards(fs::current_path()) : beside;
}

fs::path& Root()
{
    static fs::path root = FindRoot();
    return root;
}

} // namespace

const fs::path& AssetRoot()
{
    return Root();
}

void SetAssetRoot(fs::path root)
{
    Root() = std::move(root);
}
