#include "core/core.h"

#include "core/analytics/analytics_manager.h"
#include "core/assets/portraits.h"
#include "core/badges/ui_ticker.h"
#include "core/config/remote_config.h"
#include "core/diagnostics/ui_fps.h"
#include "core/local/global.h"
#include "core/local/save_marks.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/ad_screen.h"
#include "core/shop/item_previews.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/popup_ef_box_open.h"
#include "core/shop/popup_reward_buy.h"
#include "core/shop/popup_reward_info.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/prices.h"
#include "core/shop/ui_reward_element.h"
#include "core/sound/sound_manager.h"
#include "core/texts/ui_lan.h"
#include "core/tutorials/tr_tuto.h"
#include "core/widgets/long_grid.h"
#include "core/widgets/tab_group.h"
#include "core/widgets/ui_button.h"
#include "core/widgets/ui_parts.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"

namespace {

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
    Types::Add<AdScreen, FacebookInit, FillAmountController, GridLayoutAlign, LongGrid, MyAnalytics, OnOff,
               Popup_AcquiredItem, Popup_Common, Popup_Common_NeverShown, Popup_Ef_BoxOpen, Popup_Info,
               Popup_ItemInfoPreview, Popup_ItemPreview, Popup_RewardBuy, Popup_RewardInfo, Popup_SelectReward,
               SoundBtn, TabGroup, ToastElement, TrTuto, UiButton, UiHoldArea, UiDungenRewardElement, UiFPS,
               UiInAppPrice, UiLan, UiLobbyCost, UiLongButton, UiLongPressButton, UIPopUp, UiPrice, UiRewardElement,
               UiShopAd, UiSimple, UiTicker, UiTimeFlow>();

    Lan::SetLanguageSource(Global::GetLanguage);
    QuestHelper::SetEndTexts(EndText);
    Sprites::SetComposer(Portraits::Compose, ChartManager::Revision);
    SceneManager::Leaving.Add(PopUpManager::HideAll);
    static SaveMarks marks;
    SaveObserver::Set(&marks);
    ServerData::appVersion = Application::kVersion;
    ServerData::deviceLanguage = static_cast<SystemLanguage>(Device::LanguageNumber());
}
