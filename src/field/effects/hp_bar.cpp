/*
 * Turns health, side, poison and shield into scales, colours and active flags of the template's
 * objects. SetHp sizes the bars, while the other setters store their value and repaint or call
 * Update. The ratio in `before` links them: it measures the next loss and tells Update whether the
 * fighter is hurt.
 */
#include "field/effects/hp_bar.h"

#include "engine/math/vec2.h"

#include <algorithm>
#include <optional>

const AtStart hpBar{[] { Types::Add<HpBar>(); }};

namespace {

constexpr Color Bytes(int r, int g, int b)
{
    return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255, 1};
}
constexpr Color kPoison = Bytes(231, 75, 203);
constexpr Color kEnemyRing = Bytes(255, 60, 72);
constexpr std::pair<Team, Color> kTeamColors[] = {{Team::A, Bytes(36, 204, 30)}, {Team::B, Bytes(204, 36, 30)}};

void SetLength(Object& bar, float length)
{
    bar.SetLocalScale({length, bar.LocalScale().y});
}

} // namespace

void HpBar::Describe(TypeBuilder<HpBar>& type)
{
    FIELDS(type, oImage, trBar, whiteBar, spr, delay, speed, oShield);
    OPTIONAL_FIELDS(type, oRing);
}

void HpBar::OnCreated()
{
    // The template's scale stands for full health, so it must be read before SetHp changes it.
    init = trBar->LocalScale().x;
    if (oRing)
        ownRing = oRing->Get<Tinted>()->GetColor();
}

void HpBar::OnEnabled()
{
    shrinking.Kill();
    SetLength(*whiteBar, 0);
    poisoned = false;
}

void HpBar::SetHp(float ratio)
{
    ratio = std::clamp(ratio, 0.0f, 1.0f);
    const float length = ratio * init;
    SetLength(*trBar, length);
    if (ratio < before) {
        // The parent's scale multiplies the white bar's, so the loss is divided by the new length:
        // with init 2, a fall from 1 to 0.5 gives white scale 1 under length 1, half the full bar.
        // At zero length `before` is the divisor, since it is above 0 here.
        const float scale = AboutEqual(length, 0) ? before : length;
        SetLength(*whiteBar, init * (before - ratio) / scale);
        shrinking.Kill();
        shrinking = Tween::ScaleX(whiteBar, 0, speed).Delay(delay);
    }
    before = ratio;
    Update();
}

void HpBar::SetTeam(Team newTeam)
{
    team = newTeam;
    if (oRing) {
        oRing->SetActive(true); // previews, which have no side, show no ring
        oRing->Get<Tinted>()->SetColor(team == Team::A ? ownRing : kEnemyRing);
    }
    // Poison outranks the side; its end paints the team stored above.
    if (!poisoned)
        ApplyTeamColor();
}

void HpBar::SetPoisoned(bool isPoisoned)
{
    if (poisoned == isPoisoned)
        return;
    poisoned = isPoisoned;
    if (poisoned)
        spr->SetColor(kPoison);
    else
        ApplyTeamColor();
}

void HpBar::ApplyTeamColor()
{
    for (const auto& [side, color] : kTeamColors)
        if (side == team)
            spr->SetColor(color);
}

void HpBar::Show(bool show)
{
    isShown = show;
    Update();
}

void HpBar::ShowOnlyWhenHurt(bool only)
{
    onlyWhenHurt = only;
    Update();
}

void HpBar::Update()
{
    constexpr float kHurt = 0.9f; // a scratch doesn't count: nearly everybody has one
    oImage->SetActive(isShown && (!onlyWhenHurt || before < kHurt));
    oShield->SetActive(isShown && hasShield);
}

void HpBar::SetShield(bool show)
{
    hasShield = show;
    Update();
}
