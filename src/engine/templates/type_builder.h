// The templates behind Describe: turns members into FieldInfo and OperationInfo. Included by type.h.
#pragma once

#include "engine/templates/type.h"

namespace TypeDetail {

template <class C>
C& As(void* owner)
{
    if constexpr (std::is_base_of_v<Component, C>)
        return static_cast<C&>(*static_cast<Component*>(owner));
    else
        return *static_cast<C*>(owner);
}
template <class C>
const C& As(const void* owner)
{
    return As<C>(const_cast<void*>(owner));
}

template <class V>
struct IsRef : std::false_type
{
};
template <class T>
struct IsRef<Ref<T>> : std::true_type
{
};

template <class V>
struct IsVector : std::false_type
{
};
template <class V>
struct IsVector<std::vector<V>> : std::true_type
{
};

template <class T>
class Slot final : public ReferenceSlot
{
public:
    explicit Slot(Ref<T>& newReference) : reference(newReference) {}

    Object* Target() const override
    {
        if constexpr (std::is_same_v<T, Object>)
            return reference;
        else if constexpr (std::is_base_of_v<Component, T>)
            return reference ? reference->object : nullptr;
        else {
            const auto* component = reference ? dynamic_cast<const Component*>(reference.Get()) : nullptr;
            return component ? component->object : nullptr;
        }
    }
    bool Bind(Object* target) const override
    {
        if constexpr (std::is_same_v<T, Object>)
            reference = target;
        else
            reference = target ? target->Get<T>() : nullptr;
        return !target || reference;
    }

private:
    Ref<T>& reference;
};

// A record that describes its own members, for records and lists of them in templates.
template <class V>
concept Record = requires(TypeBuilder<V>& type)
{
    V::Describe(type);
};
// A value that reads itself from a child element.
template <class V>
concept ReadsElement = requires(V& value, const pugi::xml_node& element)
{
    {
        value.ReadElement(element)
        } -> std::convertible_to<std::string>;
};
// Values that can be checked alone (sprite names), or only where they stand (calls).
template <class V>
concept Checked = requires(const V& value)
{
    {
        ValueText<V>::Fault(value)
        } -> std::convertible_to<std::string>;
};
template <class V>
concept CheckedInPlace = requires(const V& value, Object& base)
{
    {
        value.Fault(base)
        } -> std::convertible_to<std::string>;
};

template <class V>
concept ReadsText = requires(std::string_view text, V& value)
{
    {
        ValueText<V>::Read(text, value)
        } -> std::same_as<bool>;
};

using Fields = std::vector<std::unique_ptr<FieldInfo>>;

std::string ReadRecord(const Fields& fields, void* record, const pugi::xml_node& element, Object& base);
template <class V>
const Fields& FieldsOf(); // of a record

template <class V>
constexpr bool HoldsReferences()
{
    if constexpr (IsVector<V>::value)
        return HoldsReferences<typename V::value_type>();
    else
        return IsRef<V>::value || Record<V>;
}

template <class V>
void VisitReferencesIn(V& value, const ReferenceVisitor& visit)
{
    if constexpr (IsRef<V>::value)
        visit(Slot(value));
    else if constexpr (IsVector<V>::value) {
        for (auto& item : value)
            VisitReferencesIn(item, visit);
    } else if constexpr (Record<V>)
        for (const auto& field : FieldsOf<V>())
            field->VisitReferences(&value, visit);
}

template <class C, class V>
class MemberField final : public FieldInfo
{
public:
    explicit MemberField(V C::*newMember) : member(newMember) {}

    std::string Read(void* owner, std::string_view text, Object& base) const override
    {
        V& value = As<C>(owner).*member;
        if constexpr (IsRef<V>::value) {
            return BindTo(value, text, base);
        } else if constexpr (HoldsReferences<V>() && !Record<V>) {
            if constexpr (IsRef<typename V::value_type>::value) {
                value.clear();
                for (std::string_view path : SplitValue(text, ';'))
                    if (const std::string fault = BindTo(value.emplace_back(), path, base); !fault.empty())
                        return fault;
                return {};
            }
        } else if constexpr (ReadsText<V>) {
            if (ValueText<V>::Read(text, value))
                return {};
            return "cannot read \"" + std::string(text) + "\"";
        }
        return "is written as a child element";
    }

    std::string ReadElement(void* owner, const pugi::xml_node& element, Object& base) const override
    {
        V& value = As<C>(owner).*member;
        if constexpr (ReadsElement<V>)
            return value.ReadElement(element);
        else if constexpr (Record<V>)
            return ReadRecord(FieldsOf<V>(), &value, element, base);
        else if constexpr (IsVector<V>::value) {
            using Item = typename V::value_type;
            if constexpr (ReadsElement<Item>)
                return value.emplace_back().ReadElement(element);
            else if constexpr (Record<Item>)
                return ReadRecord(FieldsOf<Item>(), &value.emplace_back(), element, base);
        }
        return "is written as an attribute";
    }

    void Copy(const void* from, void* to) const override { As<C>(to).*member = As<C>(from).*member; }

    bool HasReferences() const override { return HoldsReferences<V>(); }
    void VisitReferences(void* owner, const ReferenceVisitor& visit) const override
    {
        VisitReferencesIn(As<C>(owner).*member, visit);
    }

    std::string BindByName(void* owner, Object& base) const override
    {
        V& value = As<C>(owner).*member;
        if constexpr (IsRef<V>::value) {
            if (value)
                return {};
            for (Object* child : base.Children())
                if (Object* found = child->FindBelow(name))
                    return Slot(value).Bind(found) ? "" : "the object of that name lacks the component";
            return optional ? "" : "nothing of that name below";
        } else if constexpr (IsVector<V>::value) {
            if constexpr (IsRef<typename V::value_type>::value) {
                if (!value.empty())
                    return {};
                for (Object* child : base.Children())
                    if (const Object* found = child->FindBelow(name)) {
                        for (Object* row : found->Children())
                            if (!Slot(value.emplace_back()).Bind(row))
                                return "\"" + row->name + "\" lacks the component";
                        return {};
                    }
                return optional ? "" : "nothing of that name below";
            }
        }
        return {};
    }

    std::string Fault(const void* owner, Object& base) const override
    {
        [[maybe_unused]] const V& value = As<C>(owner).*member;
        if constexpr (Checked<V>)
            return ValueText<V>::Fault(value);
        else if constexpr (CheckedInPlace<V>)
            return value.Fault(base);
        else if constexpr (IsVector<V>::value) {
            if constexpr (Checked<typename V::value_type>)
                for (const auto& item : value)
                    if (std::string fault = ValueText<typename V::value_type>::Fault(item); !fault.empty())
                        return fault;
        }
        return {};
    }

private:
    template <class R>
    static std::string BindTo(R& reference, std::string_view path, Object& base)
    {
        Object* target = FollowPath(base, path);
        if (!target)
            return "there is no \"" + std::string(path) + "\"";
        return Slot(reference).Bind(target) ? "" : "\"" + std::string(path) + "\" lacks the component";
    }

    V C::*member;
};

// ---- Arguments of operations: whole number, float, bool, text, enumeration, object or component.

template <class A>
bool ReadArgument(const Argument& argument, A& value)
{
    if constexpr (std::is_pointer_v<A>) {
        using T = std::remove_pointer_t<A>;
        if constexpr (std::is_same_v<T, Object>)
            value = argument.object;
        else
            value = argument.object ? argument.object->Get<T>() : nullptr;
        return value;
    } else
        return argument.given && !argument.object && ValueText<A>::Read(argument.text, value);
}

template <class C, class D, class A>
OperationInfo MakeOperation(void (D::*function)(A))
{
    using Value = std::remove_cvref_t<A>;
    return {.call =
                [function](Component& component, const Argument& argument) {
                    Value value{};
                    if (ReadArgument(argument, value))
                        (static_cast<C&>(component).*function)(value);
                },
            .fault = [](const Argument& argument) -> std::string {
                Value value{};
                return ReadArgument(argument, value) ? "" : "the argument does not fit";
            }};
}
template <class C, class D>
OperationInfo MakeOperation(void (D::*function)())
{
    return {.call = [function](Component& component, const Argument&) { (static_cast<C&>(component).*function)(); },
            .fault = [](const Argument& argument) -> std::string { return argument.given ? "takes no argument" : ""; }};
}

// The class whose Describe a class uses: its own or the nearest inherited one.
template <class D>
D DescribedBy(void (*)(TypeBuilder<D>&));

template <class C, auto Own, auto Base>
constexpr uint16_t HookBit(uint16_t bit)
{
    return std::is_same_v<decltype(Own), decltype(Base)> ? 0 : bit;
}

// From a component of a known class to one of its interfaces; none when it lacks it.
template <class I, class T>
constexpr auto Cast() -> I* (*)(Component&)
{
    if constexpr (std::is_base_of_v<I, T>)
        return [](Component& component) -> I* { return &static_cast<T&>(component); };
    else
        return nullptr;
}

} // namespace TypeDetail

template <class C>
class TypeBuilder
{
public:
    template <class B>
    TypeBuilder& Base()
    {
        static_assert(std::is_base_of_v<B, C>);
        type.base = &TypeOf<B>();
        return *this;
    }
    template <class D, class V>
    TypeBuilder& Field(std::string name, V D::*member)
    {
        auto field = std::make_unique<TypeDetail::MemberField<C, V>>(static_cast<V C::*>(member));
        field->name = std::move(name);
        type.fields.push_back(std::move(field));
        return *this;
    }
    // The field just named may be missing in a layout.
    TypeBuilder& Optional()
    {
        type.fields.back()->optional = true;
        return *this;
    }
    template <class Function>
    TypeBuilder& Operation(std::string name, Function function)
    {
        type.operations[std::move(name)] = TypeDetail::MakeOperation<C>(function);
        return *this;
    }
    // Runs the hooks of this class before (below 0) or after those of the others.
    TypeBuilder& Order(int order)
    {
        type.order = order;
        return *this;
    }

    TypeInfo type;
};

template <class V>
const TypeDetail::Fields& TypeDetail::FieldsOf()
{
    static const auto fields = [] {
        TypeBuilder<V> builder;
        V::Describe(builder);
        return std::move(builder.type.fields);
    }();
    return fields;
}

template <class T>
const TypeInfo& TypeOf()
{
    static_assert(std::is_base_of_v<Component, T>);
    static const TypeInfo info = [] {
        using namespace TypeDetail;
        TypeBuilder<T> builder;
        TypeInfo& type = builder.type;
        if constexpr (requires { T::Describe; }) {
            using Describer = decltype(DescribedBy(&T::Describe));
            if constexpr (std::is_same_v<Describer, T>)
                T::Describe(builder);
            else
                type.base = &TypeOf<Describer>();
        }
        if (type.order == 0 && type.base)
            type.order = type.base->order;
        if constexpr (!std::is_abstract_v<T>)
            type.create = []() -> Component* { return new T; };
        type.asDrawable = Cast<Drawable, T>();
        type.asHitArea = Cast<HitArea, T>();
        type.asTintsBelow = Cast<TintsBelow, T>();
        type.hooks = HookBit<T, &T::OnFrame, &Component::OnFrame>(TypeInfo::Frame) |
                     HookBit<T, &T::OnLateFrame, &Component::OnLateFrame>(TypeInfo::LateFrame) |
                     HookBit<T, &T::OnPhysicsStep, &Component::OnPhysicsStep>(TypeInfo::PhysicsStep) |
                     HookBit<T, &T::OnFirstFrame, &Component::OnFirstFrame>(TypeInfo::FirstFrame) |
                     HookBit<T, &T::OnTriggerEnter, &Component::OnTriggerEnter>(TypeInfo::TriggerEnter) |
                     HookBit<T, &T::OnTriggerStay, &Component::OnTriggerStay>(TypeInfo::TriggerStay) |
                     HookBit<T, &T::OnTriggerExit, &Component::OnTriggerExit>(TypeInfo::TriggerExit) |
                     HookBit<T, &T::OnBumped, &Component::OnBumped>(TypeInfo::Bumped) |
                     HookBit<T, &T::OnParentChanged, &Component::OnParentChanged>(TypeInfo::ParentChanged) |
                     HookBit<T, &T::OnPaused, &Component::OnPaused>(TypeInfo::Paused) |
                     HookBit<T, &T::OnQuit, &Component::OnQuit>(TypeInfo::Quit);
        return std::move(type);
    }();
    return info;
}
