/*
 * Places a text where it covers the fewest others, then plays its motion and hides it. The caller
 * puts the object in place first, as SetText moves it from where it stands; SetCri and SetColor
 * then change the look. `all` holds the enabled ones and is what FindRoom and ReplaceCovered
 * search.
 */
#include "field/effects/ef_damaged.h"

#include "engine/text/label.h"
#include "rules/text/lan.h"

const AtStart efDamaged{[] { Types::Add<Ef_Damaged>(); }};

namespace {

constexpr Color kPlain{1, 1, 1, 1};
constexpr Color kStrong{1, 0.8431f, 0, 1};
constexpr float kPlainScale = 0.72f; // small, as most numbers are plain: large ones would cover a crowd
constexpr int kOrders = 32768;
constexpr float kLetter = 0.34f, kLine = 0.62f, kFarthest = 1.4f; // units

} // namespace

void Ef_Damaged::Describe(TypeBuilder<Ef_Damaged>& type)
{
    type.Base<EffectBase>();
    FIELDS(type, text);
}

void Ef_Damaged::Show(Ef_Type newType, Object* parent)
{
    EffectBase::Show(newType, parent);
    Detach();
    // The text leaves the fighter at once, so nothing of the fighter's mirroring, rotation or
    // scale may stay on it.
    object->SetMirrored(false);
    object->SetLocalRotation(0);
    object->SetLocalScale(1);
}

bool Ef_Damaged::Covers(const Ef_Damaged& other, Vec2 step) const
{
    const Vec2 apart = other.text->object->Position() - text->object->Position() - step;
    // Two texts of three letters are 1.02 wide each, so they cover each other when less than 1.02
    // apart sideways and less than 0.62 in height.
    return &other != this && std::abs(apart.x) < (width + other.width) / 2 && std::abs(apart.y) < kLine;
}

Vec2 Ef_Damaged::FindRoom() const
{
    constexpr float kApart = 1.05f; // touching would count as covering
    const float side = std::min(kApart * width, kFarthest), up = kApart * kLine;
    const Vec2 around[] = {{0, 0}, {0, up}, {-side, 0}, {side, 0}, {-side, up}, {side, up}, {0, 2 * up}, {0, -up}};
    const auto covered = [this](Vec2 step) {
        return std::ranges::count_if(all, [&](const Ef_Damaged* other) { return Covers(*other, step); });
    };
    // The first of equals wins, so the order of `around` is a preference: stay, go up, go aside,
    // and down last.
    return *std::ranges::min_element(around, {}, covered);
}

void Ef_Damaged::ReplaceCovered()
{
    // A copy, as hiding one disables it, and OnDisabled erases it from `all`.
    for (Ef_Damaged* other : std::vector(all))
        if (other->GetEfType() == Ef_Type::Ef_Damaged && !other->text->bold && Covers(*other, {}))
            other->Hide();
}

void Ef_Damaged::SetText(const std::string& content, bool execution)
{
    text->text = execution ? Lan::Get("Str_Execution") : content;
    text->color = execution ? kStrong : kPlain;
    text->order = std::exchange(sortingOrder, (sortingOrder + 1) % kOrders);
    width = kLetter * static_cast<float>(text->text.size());

    Object* label = text->object;
    label->SetLocalScale(1);
    // The last use left the label raised by 1. Covers measures from the label, so this comes
    // before FindRoom, as does the new width.
    label->SetLocalPosition({});
    object->SetPosition(object->Position() + FindRoom());
    ReplaceCovered();
    motion.Kill();
    motion = Sequence(this)
                 .Append(Tween::PunchScale(label, {0.2f, 0.2f}, 0.5f))
                 .Append(Tween::MoveLocalY(label, 1, 0.5f))
                 .Join(Tween::Fade(text, 0, 1).Ease(Ease::InSine))
                 .On(Clock::Physics)
                 .OnComplete([this] { Hide(); });
}

void Ef_Damaged::SetCri(bool isCri)
{
    // Replaces the colour that SetText chose, so SetColor has to come after this.
    text->color = isCri ? kStrong : kPlain;
    text->bold = isCri;
    text->size = isCri ? 8 : 6;
    object->SetLocalScale(isCri ? 1 : kPlainScale);
}

void Ef_Damaged::SetColor(Color color)
{
    text->color = color;
}
