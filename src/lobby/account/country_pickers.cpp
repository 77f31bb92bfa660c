/*
 * Fills a list with a cell for each language offered and passes a press on to the caller. SetUi is
 * the shared part: it asks the derived popup's Fill for the look of a cell, and calls OnFilled
 * after the rows are set, which the popup with names uses to fit its panel.
 */
#include "lobby/account/country_pickers.h"

#include "core/assets/atlas_loader.h"
#include "core/widgets/show_rows.h"
#include "rules/save/user_option.h"

const AtStart countryPickers{[] { Types::Add<Popup_Country, Popup_CountryText>(); }};

// ---- LanguagePicker

void LanguagePicker::Describe(TypeBuilder<LanguagePicker>& type)
{
    FIELDS(type, uiElement);
}

void LanguagePicker::SetUi(std::span<const SystemLanguage> languages, std::function<void(SystemLanguage)> onClicked)
{
    ShowRows(listElements, languages, [&](UiSimple& cell, SystemLanguage language) {
        Fill(cell, language);
        // Each cell keeps copies of the callback and its language, since both are used long after
        // SetUi has returned.
        cell.AddCallBack([onClicked, language] { onClicked(language); });
    });
    OnFilled();
}

// ---- By flag

void Popup_Country::Fill(UiSimple& cell, SystemLanguage language) const
{
    cell.SetSprite(AtlasLoader::GetCountryResource(language));
}

void Popup_Country::ShowExample()
{
    SetUi(UserOption::AllCountryLanguages(), [](SystemLanguage) {});
}

// ---- By name

void Popup_CountryText::Describe(TypeBuilder<Popup_CountryText>& type)
{
    type.Base<LanguagePicker>();
    FIELDS(type, panel, rows);
}

void Popup_CountryText::Fill(UiSimple& cell, SystemLanguage language) const
{
    cell.SetText(std::string(UserOption::LanguageName(language)));
}

void Popup_CountryText::ShowExample()
{
    SetUi(UserOption::Translated_Language(), [](SystemLanguage) {});
}
