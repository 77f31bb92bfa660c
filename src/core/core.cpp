#include "core/core.h"

#include "core/analytics/analytics_manager.h"
#include "core/badges/ui_ticker.h"
#include "core/local/save_marks.h"
#include "core/platform/global.h"
#include "core/sound/sound_manager.h"
#include "core/texts/ui_lan.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"

void StartCore()
{
    Types::Add<FacebookInit>("FacebookInit");
    Types::Add<MyAnalytics>("MyAnalytics");
    Types::Add<SoundBtn>("SoundBtn");
    Types::Add<UiLan>("UiLan");
    Types::Add<UiTicker>("UiTicker");

    Lan::SetLanguageSource(Global::GetLanguage);
    static SaveMarks marks;
    SaveObserver::Set(&marks);
    ServerData::appVersion = Application::kVersion;
    ServerData::deviceLanguage = static_cast<SystemLanguage>(Device::LanguageNumber());
}
