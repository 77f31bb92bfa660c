/*
 * Answers questions about the machine from the environment, system files, the list of network
 * interfaces and SDL. Programs without a window call it too, so what depends on the display gives
 * 0, an empty text or false then. The language goes from Culture to LanguageNumber, which looks it
 * up in the table of codes.
 */
#include "engine/device/device.h"

#include "engine/crypto/crypto.h"
#include "engine/lists.h"
#include "engine/storage/user_folder.h"
#include "engine/text/strings.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <SDL.h>
#include <sys/socket.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <vector>

namespace {

// By their numbers; some languages have several.
constexpr std::string_view kCodes =
    "af ar eu be bg ca zh cs da nl en et fo fi fr de el he hu is id it ja ko lv lt no,nb,nn pl pt ro ru sr,hr,bs,sh sk "
    "sl es sv th tr uk vi zh-hans,zh-cn,zh-sg zh-hant,zh-tw,zh-hk,zh-mo hi";

// Empty when the file is missing or cannot be read, which UniqueId takes as having no id yet.
std::string FirstLine(const char* file)
{
    std::string line;
    std::getline(std::ifstream(file), line);
    return line;
}

// SDL starts the desktop's opener, and reports success even where there is none.
bool HasOpener()
{
    const char* path = std::getenv("PATH");
    return std::ranges::any_of(Split(path ? path : "", ':'), [](std::string_view folder) {
        return access((std::string(folder) + "/xdg-open").c_str(), X_OK) == 0;
    });
}

} // namespace

std::string Device::UniqueId()
{
    const std::filesystem::path file = UserFolder() / "device";
    std::string id = FirstLine(file.c_str());
    // Also replaces a file that was cut short: anything but 32 characters is no id.
    if (id.size() != 32) {
        id = Crypto::NewGuid();
        std::ofstream(file) << id;
    }
    return id;
}

std::string Device::Model()
{
    return FirstLine("/sys/class/dmi/id/product_name");
}

std::string Device::SystemText()
{
    utsname system{};
    return uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : "";
}

float Device::DotsPerInch()
{
    float dots = 0;
    return SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDisplayDPI(0, &dots, nullptr, nullptr) == 0 ? dots : 0;
}

std::string Device::GraphicsInterface()
{
    SDL_RendererInfo info{};
    return SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetRenderDriverInfo(0, &info) == 0 ? info.name : "";
}

std::string Device::VideoDriver()
{
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver ? driver : "";
}

std::string Device::Culture()
{
    // In the order in which POSIX lets one variable override the next; an empty one counts as
    // unset.
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (value && *value) // ko_KR.UTF-8
            return ReplaceAll(Split(value, '.').front(), "_", "-");
    }
    return {};
}

int Device::LanguageNumber()
{
    return LanguageNumber(Culture());
}

// The position in the table is the number, so entries must keep their places. "zh-TW" is found
// whole and gives 41; "ko-KR" is not, but its first part "ko" gives 23.
int Device::LanguageNumber(std::string_view culture)
{
    const std::string name = ToLower(culture);
    const auto languages = Split(kCodes, ' ');
    // The whole name first: Chinese is told apart by the place.
    for (const std::string_view code : {std::string_view(name), Split(name, '-').front()})
        for (size_t number = 0; number < languages.size(); ++number)
            if (Contains(Split(languages[number], ','), code))
                return static_cast<int>(number);
    return static_cast<int>(languages.size());
}

Device::Network Device::NetworkTo(std::string_view address)
{
    for (const std::string_view own : {"://127.", "://localhost", "://[::1]"})
        if (address.find(own) != address.npos)
            return Network::Local;

    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return Network::None;
    // The best of the running interfaces wins, by the order of the enum's values: with both wwan0
    // and eth0 up it is Local.
    Network found = Network::None;
    for (const ifaddrs* at = first; at; at = at->ifa_next) {
        const bool isConnected = (at->ifa_flags & IFF_RUNNING) && !(at->ifa_flags & IFF_LOOPBACK);
        // An interface may come without an address, and comes once for each that it has; only IP
        // ones count.
        const int family = at->ifa_addr ? at->ifa_addr->sa_family : AF_UNSPEC;
        if (!isConnected || (family != AF_INET && family != AF_INET6))
            continue;
        const std::string_view name = at->ifa_name; // a modem's begins with one of these
        found = std::max(found, name.starts_with("ww") || name.starts_with("ppp") ? Network::Carrier : Network::Local);
    }
    freeifaddrs(first);
    return found;
}

bool Device::OpenAddress(const std::string& address)
{
    // Schemes may be written in capitals, so a copy is compared; the address itself is opened
    // unchanged, as case can matter in its path.
    const std::string lower = ToLower(address);
    const bool isAllowed =
        lower.starts_with("http://") || lower.starts_with("https://") || lower.starts_with("mailto:");
    return isAllowed && SDL_WasInit(SDL_INIT_VIDEO) && HasOpener() && SDL_OpenURL(address.c_str()) == 0;
}

bool Device::HasScreenKeyboard()
{
    return SDL_WasInit(SDL_INIT_VIDEO) && SDL_HasScreenKeyboardSupport();
}

void Device::Vibrate()
{
    if (!SDL_WasInit(SDL_INIT_VIDEO)) // nobody plays without a window
        return;
    // Joysticks are started at the first call only; if that fails, later calls do nothing.
    static const bool hasPads = SDL_InitSubSystem(SDL_INIT_JOYSTICK) == 0;
    // About half of the full strength on both motors, for 200 milliseconds.
    for (int i = 0; hasPads && i < SDL_NumJoysticks(); ++i)
        SDL_JoystickRumble(SDL_JoystickOpen(i), 0x8000, 0x8000, 200); // stays open: a closed one stops
}
