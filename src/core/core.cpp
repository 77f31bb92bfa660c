/*
 * Hands the layers below their hooks before the first scene: functions for the language, the quest
 * end texts and the portraits, an observer for the save, and two facts about the program and the
 * device. The AtStart entries run last, so they find all of this already set.
 */
#include "core/core.h"

#include "core/assets/portraits.h"
#include "core/config/remote_config.h"
#include "core/local/global.h"
#include "core/local/save_marks.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/templates/type.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"

namespace {

// An end without a case of its own gets the apology text.
std::string EndText(QuestHelper::End end)
{
    switch (end) {
    case QuestHelper::End::Event:
        return RemoteConfig::EvEventEndV4();
    case QuestHelper::End::Shop2:
        return RemoteConfig::EvEventEnd2();
    case QuestHelper::End::Pass:
        return RemoteConfig::EvPassEnd();
    default:
        return RemoteConfig::EvApologyEnd();
    }
}

} // namespace

void StartCore()
{
    Lan::SetLanguageSource(Global::GetLanguage);
    QuestHelper::SetEndTexts(EndText);
    Sprites::SetComposer(Portraits::Compose, ChartManager::Revision);
    SceneManager::Leaving.Add(PopUpManager::HideAll);
    // Static, since the observer is handed over by address and has to outlive this call.
    static SaveMarks marks;
    SaveObserver::Set(&marks);
    ServerData::appVersion = Application::kVersion;
    ServerData::deviceLanguage = static_cast<SystemLanguage>(Device::LanguageNumber());
    AtStart::RunAll();
}
