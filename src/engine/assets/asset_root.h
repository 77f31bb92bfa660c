// The folder of the game's files (charts/, templates/, sprites/ …). Found once, as "assets" beside the program or in
// one of the folders above it, else above the current directory; a command line or a test sets its own.
#pragma once

#include <filesystem>

const std::filesystem::path& AssetRoot();
void SetAssetRoot(std::filesystem::path root);
