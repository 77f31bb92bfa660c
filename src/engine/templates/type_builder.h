// The templates behind Describe: turns members into FieldInfo and OperationInfo. Included by type.h.
#pragma once

#include "engine/templates/type.h"

namespace TypeDetail {

// A void pointer to a component must have been made from a Component*, and is cast back to that
// first: with several base classes, the address of C may differ from that of its Component part.
// Records go in and come out as their own type.
template <class C>
C& As(void* owner)
{
    if constexpr (std::is_base_of_v<Component, C>)
        return static_cast<C&>(*static_cast<Component*>(owner));
    else
        return *static_cast<C*>(owner);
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

// Hides the type of a Ref behind ReferenceSlot. It refers to the Ref itself, so it must not
// outlive it; VisitReferencesIn makes one just for the length of a visit.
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
            // T is an interface that doesn't derive from Component, so only a dynamic_cast can get
            // from it to the component that implements it.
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
        // Binding to null clears the reference and succeeds. An object without the component
        // leaves the reference null and gives false.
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

using Fields = std::vector<std::unique_ptr<FieldInfo>>;

std::string ReadResult(bool isRead, std::string_view text); // "", or that the text cannot be read
std::string ReadRecord(const Fields& fields, void* record, const pugi::xml_node& element, Object& base);
template <class V>
const Fields& FieldsOf(); // of a record

// A record counts as holding references without a look at its members; if it has none, the visit
// finds nothing. A vector is judged by its items.
template <class V>
constexpr bool HoldsReferences()
{
    if constexpr (IsVector<V>::value)
        return HoldsReferences<typename V::value_type>();
    else
        return IsRef<V>::value || Record<V>;
}

// Goes down through vectors and records until it meets a Ref. Items are visited in their order,
// which the reference fields rely on when they step through paths or targets alongside.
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

// A field is made in two steps, so that the compiler makes the big one once for all classes: how its kind of value is
// read, copied and checked, and where an owner of class C has it.

template <class V>
class ValueField : public FieldInfo
{
public:
    // A failed read may already have changed the value: "12x" puts 12 into an int and is then
    // refused for the rest of the text.
    std::string Read(void* owner, std::string_view text, Object&) const override
    {
        if constexpr (ReadsText<V>)
            return ReadResult(ValueText<V>::Read(text, In(owner)), text);
        return "is written as a child element";
    }

    // The first way that fits is taken: the value reads itself, it is a record, or it is a vector
    // of either. For a vector, each child element of the field's name appends one item, so two
    // such elements give two items after those already there. The item is added before it is read
    // and stays there if that fails.
    std::string ReadElement(void* owner, const pugi::xml_node& element, Object& base) const override
    {
        if constexpr (ReadsElement<V>)
            return In(owner).ReadElement(element);
        else if constexpr (Record<V>)
            return ReadRecord(FieldsOf<V>(), &In(owner), element, base);
        else if constexpr (IsVector<V>::value) {
            using Item = typename V::value_type;
            if constexpr (ReadsElement<Item>)
                return In(owner).emplace_back().ReadElement(element);
            else if constexpr (Record<Item>)
                return ReadRecord(FieldsOf<Item>(), &In(owner).emplace_back(), element, base);
        }
        return "is written as an attribute";
    }

    void Copy(void* from, void* to) const override { In(to) = In(from); }

    bool HasReferences() const override { return HoldsReferences<V>(); }
    void VisitReferences(void* owner, const ReferenceVisitor& visit) const override
    {
        VisitReferencesIn(In(owner), visit);
    }
    // References inside records aren't looked up by name; they are bound only by the paths written
    // for them.
    std::string BindByName(void*, Object&) const override { return {}; }

    // Gives the first fault found. The items of a vector are checked only when they can be checked
    // alone, not by where they stand.
    std::string Fault(void* owner, Object& base) const override
    {
        [[maybe_unused]] const V& value = In(owner);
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

protected:
    // The one thing here that depends on the owner's class; MemberField supplies it.
    virtual V& In(void* owner) const = 0;
};
// These four are instantiated in type.cpp. A line added here needs its counterpart there, or the
// program won't link.
extern template class ValueField<bool>;
extern template class ValueField<int>;
extern template class ValueField<float>;
extern template class ValueField<std::string>;

// A reference or a list of them.
class ReferenceField : public FieldInfo
{
public:
    std::string Read(void* owner, std::string_view text, Object& base) const override;
    std::string ReadElement(void* owner, const pugi::xml_node& element, Object& base) const override;
    bool HasReferences() const override { return true; }
    std::string BindByName(void* owner, Object& base) const override;
    std::string Fault(void*, Object&) const override { return {}; }

protected:
    // With these two and VisitReferences, the reading and binding in type.cpp can handle one
    // reference and a list alike, without knowing their type.
    virtual bool IsList() const = 0;
    virtual void Resize(void* owner, size_t count) const = 0; // of a list
};

template <class V>
class ReferenceFieldOf : public ReferenceField
{
public:
    void Copy(void* from, void* to) const override { In(to) = In(from); }
    void VisitReferences(void* owner, const ReferenceVisitor& visit) const override
    {
        VisitReferencesIn(In(owner), visit);
    }

protected:
    virtual V& In(void* owner) const = 0;

    bool IsList() const override { return IsVector<V>::value; }
    // A single reference needs no resizing, as it is its own one slot.
    void Resize([[maybe_unused]] void* owner, [[maybe_unused]] size_t count) const override
    {
        if constexpr (IsVector<V>::value)
            In(owner).resize(count);
    }
};

// Chooses the base class of MemberField. Only a Ref or a vector of Refs is read as paths; a vector
// of records that contain Refs remains a ValueField and is read from child elements.
template <class V>
struct FieldKind
{
    using Type = ValueField<V>;
};
template <class T>
struct FieldKind<Ref<T>>
{
    using Type = ReferenceFieldOf<Ref<T>>;
};
template <class T>
struct FieldKind<std::vector<Ref<T>>>
{
    using Type = ReferenceFieldOf<std::vector<Ref<T>>>;
};

template <class C, class V>
class MemberField final : public FieldKind<V>::Type
{
public:
    explicit MemberField(V C::*newMember) : member(newMember) {}

private:
    // Turns the untyped owner into a C and picks the member, so all the code in the base classes
    // works on a plain V&.
    V& In(void* owner) const override { return As<C>(owner).*member; }

    V C::*member;
};

// ---- Arguments of operations: whole number, float, bool, text, enumeration, object or component.

template <class A>
bool ReadArgument(const Argument& argument, A& value)
{
    // A pointer parameter needs an object, and for a component type one that has that component.
    // Text alone never fits it.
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

// D is the class that declares the function, which may be a base of C. The argument is read anew
// at each call into a local value, so a function that takes a reference must not keep it. When the
// argument doesn't fit, the call does nothing; `fault` makes the same test and tells why.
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
// The call itself ignores an argument; only `fault` objects to one.
template <class C, class D>
OperationInfo MakeOperation(void (D::*function)())
{
    return {.call = [function](Component& component, const Argument&) { (static_cast<C&>(component).*function)(); },
            .fault = [](const Argument& argument) -> std::string { return argument.given ? "takes no argument" : ""; }};
}
// The least specialised overload, so it is chosen only for functions that the other two can't
// take, and then stops the compiler with a readable message.
template <class C, class D, class R, class... A>
OperationInfo MakeOperation(R (D::*)(A...))
{
    static_assert(std::is_void_v<R> && sizeof...(A) < 2, "an operation returns nothing and takes one value at most");
    return {};
}

// A family of classes names its base (using DescribedBase = UIPopUp), so that each describes only what it adds.
template <class T>
concept OfFamily = requires
{
    typename T::DescribedBase;
}
&&!std::is_same_v<typename T::DescribedBase, T>;

// The class whose Describe a class uses: its own or the nearest inherited one.
template <class D>
D DescribedBy(void (*)(TypeBuilder<D>&));

// The type of &T::OnFrame names the class that declares the function. If nothing below Component
// declares it, both types are the same and the bit is 0; if T or a class between them does, they
// differ and the bit is set.
template <class C, auto Own, auto Base>
constexpr uint16_t HookBit(uint16_t bit)
{
    return std::is_same_v<decltype(Own), decltype(Base)> ? 0 : bit;
}

template <class T>
void DescribeComponent(TypeInfo& type);

// From a component of a known class to one of its interfaces; none when it lacks it.
template <class I, class T>
constexpr auto Cast() -> I* (*)(Component&)
{
    // The way leads through T, since Component and the interface needn't be related. The component
    // handed in must really be a T.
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
    using Described = C;

    explicit TypeBuilder(TypeInfo& newType) : type(newType) {}

    template <class B>
    TypeBuilder& Base()
    {
        static_assert(std::is_base_of_v<B, C>);
        // Describes B first if nobody has asked for it yet, so its fields and order are complete
        // here.
        type.base = &TypeOf<B>();
        return *this;
    }
    // For an inherited member, &C::member has the type of the declaring class D. The cast makes it
    // a member of C, which is what MemberField<C, V> applies it to.
    template <class D, class V>
    TypeBuilder& Field(std::string_view name, V D::*member)
    {
        type.AddField(name, std::make_unique<TypeDetail::MemberField<C, V>>(static_cast<V C::*>(member)));
        return *this;
    }
    // The field just named may be missing in a layout.
    TypeBuilder& Optional()
    {
        // Needs a Field before it, and marks that one only: after several fields in a chain, the
        // earlier ones remain required.
        type.fields.back()->optional = true;
        return *this;
    }
    template <class Function>
    TypeBuilder& Operation(std::string_view name, Function function)
    {
        type.AddOperation(name, TypeDetail::MakeOperation<C>(function));
        return *this;
    }
    // Runs the hooks of this class before (below 0) or after those of the others.
    TypeBuilder& Order(int order)
    {
        type.order = order;
        return *this;
    }

private:
    TypeInfo& type;
};

// Described once, at the first use, and kept as a static, so the reference stays valid. Only the
// record's own fields are handed out.
template <class V>
const TypeDetail::Fields& TypeDetail::FieldsOf()
{
    static const TypeInfo info([](TypeInfo& type) {
        TypeBuilder<V> builder(type);
        V::Describe(builder);
    });
    return info.fields;
}

template <class T>
void TypeDetail::DescribeComponent(TypeInfo& type)
{
    // True for an inherited Describe as well. Its parameter TypeBuilder<D>& tells which class D
    // wrote it.
    if constexpr (requires { T::Describe; }) {
        using Describer = decltype(DescribedBy(&T::Describe));
        if constexpr (std::is_same_v<Describer, T>) {
            TypeBuilder<T> builder(type);
            // Set before Describe runs, so that a Base call in there can still replace it.
            if constexpr (OfFamily<T>)
                builder.template Base<typename T::DescribedBase>();
            T::Describe(builder);
        } else
            type.base = &TypeOf<Describer>();
    }
    // Must come after Describe, which may set either. 0 counts as not set: below a base with order
    // -5, a class that gives none, or gives 0, gets -5.
    if (type.order == 0 && type.base)
        type.order = type.base->order;
    // A class that isn't abstract needs a default constructor for this.
    if constexpr (!std::is_abstract_v<T>)
        type.create = []() -> Component* { return new T; };
    type.asDrawable = Cast<Drawable, T>();
    type.asHitArea = Cast<HitArea, T>();
    type.asTintsBelow = Cast<TintsBelow, T>();
    type.asRequestsSize = Cast<RequestsSize, T>();
    type.asLayoutGroup = Cast<LayoutGroup, T>();
    // A class that overrides OnFrame and OnPaused gets 1 | 512 = 513. Each hook is named here by
    // its address, so it must be accessible in T and not overloaded.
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
}

// One object for each class, made at the first request and then kept, so its address can serve as
// `base` and in the registry.
template <class T>
const TypeInfo& TypeOf()
{
    static_assert(std::is_base_of_v<Component, T>);
    static const TypeInfo info(&TypeDetail::DescribeComponent<T>);
    return info;
}

// Members under their own names: FIELDS(type, icon, text) is type.Field("icon", &C::icon).Field("text", &C::text).
#define FIELDS(type, ...) EACH_MEMBER(FIELD_MEMBER, type, __VA_ARGS__) static_assert(true)
#define OPTIONAL_FIELDS(type, ...) EACH_MEMBER(OPTIONAL_MEMBER, type, __VA_ARGS__) static_assert(true)
#define OPERATIONS(type, ...) EACH_MEMBER(OPERATION_MEMBER, type, __VA_ARGS__) static_assert(true)

// `type` is a reference to a TypeBuilder<C>, and Described gives back C, so the macro needs no
// class name.
#define FIELD_MEMBER(type, name) type.Field(#name, &std::remove_reference_t<decltype(type)>::Described::name);
#define OPTIONAL_MEMBER(type, name)                                                                                    \
    type.Field(#name, &std::remove_reference_t<decltype(type)>::Described::name).Optional();
// An overloaded function can't be given this way, as its address alone doesn't say which one is
// meant.
#define OPERATION_MEMBER(type, name) type.Operation(#name, &std::remove_reference_t<decltype(type)>::Described::name);

// A macro can't name itself, so each takes one member and leaves the rest to the next scan; 4 * 4 * 4 * 4 are enough.
#define EACH_MEMBER(one, type, ...) __VA_OPT__(SCAN_4(NEXT_MEMBER(one, type, __VA_ARGS__)))
// For members a and b, the first scan gives one(type, a) and NEXT_MEMBER_AGAIN () (one, type, b).
// The detour through PARENS keeps NEXT_MEMBER_AGAIN from being called in the same scan; the next
// one turns it into NEXT_MEMBER, which handles b. With no members left, __VA_OPT__ drops the rest
// and it ends.
#define NEXT_MEMBER(one, type, name, ...) one(type, name) __VA_OPT__(NEXT_MEMBER_AGAIN PARENS(one, type, __VA_ARGS__))
#define NEXT_MEMBER_AGAIN() NEXT_MEMBER
#define PARENS ()
#define SCAN_4(...) SCAN_3(SCAN_3(SCAN_3(SCAN_3(__VA_ARGS__))))
#define SCAN_3(...) SCAN_2(SCAN_2(SCAN_2(SCAN_2(__VA_ARGS__))))
#define SCAN_2(...) SCAN_1(SCAN_1(SCAN_1(SCAN_1(__VA_ARGS__))))
#define SCAN_1(...) __VA_ARGS__
