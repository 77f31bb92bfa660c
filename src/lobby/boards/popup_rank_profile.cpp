/*
 * Shows one leaderboard entry as a profile, and lets the player copy the name or mute the chat of
 * its owner. SetUi takes the record apart and leaves the houses to ShowHouses, which deals the
 * creatures out among them. The mute is kept in Preferences under a key made from the name, so
 * SetUi and the switch both go by whether that key exists.
 */
#include "lobby/boards/popup_rank_profile.h"

#include "core/account/account.h"
#include "core/assets/atlas_loader.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/device/clipboard.h"
#include "engine/storage/preferences.h"
#include "engine/templates/type_builder.h"
#include "lobby/boards/ui_ranking_element.h"
#include "rules/heroes/hero_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "session/chat/game_chat_session.h"

#include <algorithm>

const AtStart popupRankProfile{[] { Types::Add<Popup_RankProfile>(); }};

namespace {

// Keeps the order of `parts`, which decides the creatures that end up at each house.
std::vector<KelmirType> PartsOf(const std::vector<KelmirType>& parts, KelmirSort sort)
{
    std::vector<KelmirType> found;
    std::ranges::copy_if(parts, std::back_inserter(found),
                         [sort](KelmirType part) { return KelmirHelper::GetSort(part) == sort; });
    return found;
}

} // namespace

void Popup_RankProfile::Describe(TypeBuilder<Popup_RankProfile>& type)
{
    FIELDS(type, tNickName, tScore, flag, hero, l_kelmir, _chatOnOff, oHoching);
    OPERATIONS(type, OnClick_Nick, OnClick_ChatOnOff);
}

void Popup_RankProfile::SetUi(const RankData& data)
{
    // Stored before anything else, because MuteKey below is built from it.
    nick = data.n;
    tNickName->text = nick;
    tScore->text = UiRankingElement::GetRankRecord(data);
    flag->object->SetActive(data.la != SystemLanguage::Unknown);
    flag->sprite = AtlasLoader::GetCountryResource(data.la);
    hero->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(data.h, data.sk));
    oHoching->SetActive(data.ho);
    _chatOnOff->Set(Preferences::Has(MuteKey()));
    // The switch is hidden on the player's own profile.
    _chatOnOff->object->Parent()->SetActive(nick != Orvane::Nickname());
    ShowHouses(data.l_h);
}

void Popup_RankProfile::ShowHouses(const std::vector<KelmirType>& parts)
{
    const std::vector<KelmirType> creatures = PartsOf(parts, KelmirSort::Creature);
    std::vector<KelmirType> houses = PartsOf(parts, KelmirSort::Kelmir);
    // Without a house there would be no place to show the creatures, and nothing to divide them
    // by.
    if (houses.empty())
        houses.push_back(KelmirType::Kelmir_1);
    // One share for each house, in the same order. The loop below takes creatures without a check
    // of its own, so the shares must not add up to more than there are.
    const std::vector<int> shares =
        MainUiHelper::DistributeProjectiles(static_cast<int>(creatures.size()), static_cast<int>(houses.size()));
    size_t creature = 0;
    // `creature` runs on from house to house, while `house` is the index of the current one. With
    // shares of 3 and 2, the first house takes creatures 0 to 2 and the second 3 and 4.
    ShowRows(l_kelmir, houses, [&, house = size_t{0}](UiSimple& place, KelmirType type) mutable {
        place.SetSprite(AtlasLoader::GetSprite(KelmirHelper::GetIcon(type)));
        std::vector<KelmirType> own;
        // A house beyond the end of the shares gets no creatures.
        for (int i = house < shares.size() ? shares[house] : 0; i > 0; --i)
            own.push_back(creatures[creature++]);
        std::vector<Ref<Image>> images;
        for (const Object* child : place.oEtc->Children())
            images.push_back(child->Get<Image>());
        ShowRows(images, own, [](Image& image, KelmirType shown) {
            image.sprite = AtlasLoader::GetSprite(KelmirHelper::GetIcon(shown));
        });
        ++house;
    });
}

void Popup_RankProfile::OnClick_Nick()
{
    Clipboard::Set(nick);
    Toast("Str_CopyExplain");
}

void Popup_RankProfile::OnClick_ChatOnOff()
{
    // The state after this press, the opposite of the present one. The key's presence is what
    // counts, so unmuting deletes it rather than storing 0.
    const bool isMuted = !Preferences::Has(MuteKey());
    if (isMuted) {
        Preferences::Set(MuteKey(), 1);
        Toast("Str_BanChat");
    } else
        Preferences::Delete(MuteKey());
    Preferences::FlushSoon();
    _chatOnOff->Set(isMuted);
    GameChatSession::NotifyLocalBlockChanged_Game(); // the lobby may be showing a line of this player
}

void Popup_RankProfile::ShowExample()
{
    RankData data;
    data.t = MapType::Rank_Pigeon;
    data.h = HeroHelper::First_Hero;
    data.n = std::string("Kelmir");
    data.r = 123;
    SetUi(data);
}
