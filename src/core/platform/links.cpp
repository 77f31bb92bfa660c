#include "core/platform/links.h"

#include "engine/assets/text_asset.h"
#include "engine/device/device.h"
#include "engine/http/http.h"

Links& Links::Get()
{
    static Links links = ReadSettings<Links>("Settings");
    return links;
}

void Links::WriteToSupport(const std::string& subject, const std::string& body)
{
    Device::OpenAddress("mailto:" + Get().supportMail + "?subject=" + Http::PercentEncode(subject) +
                        "&body=" + Http::PercentEncode(body));
}
