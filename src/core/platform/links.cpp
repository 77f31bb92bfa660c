/*
 * Opens addresses outside the game, and falls back to the clipboard and a toast when the device
 * can't.
 */
#include "core/platform/links.h"

#include "core/popups/toast_manager.h"
#include "engine/assets/text_asset.h"
#include "engine/device/clipboard.h"
#include "engine/device/device.h"
#include "engine/http/http.h"

Links& Links::Get()
{
    // The settings are read at the first call and shared from then on.
    static Links links = ReadSettings<Links>("Settings");
    return links;
}

namespace {

void OpenOrCopy(const std::string& address, const std::string& copied)
{
    if (Device::OpenAddress(address))
        return;
    Clipboard::Set(copied);
    Toast("Str_LinkCopied");
}

} // namespace

void Links::Open(const std::string& address)
{
    OpenOrCopy(address, address);
}

void Links::WriteToSupport(const std::string& subject, const std::string& body)
{
    // Encoding keeps an & in the text from ending the body. The fallback copies only the mail
    // address.
    OpenOrCopy("mailto:" + Get().supportMail + "?subject=" + Http::PercentEncode(subject) +
                   "&body=" + Http::PercentEncode(body),
               Get().supportMail);
}
