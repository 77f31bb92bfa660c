// What data may know of a class: each component class that a template names describes itself once.
//
//     void Popup_Common::Describe(TypeBuilder<Popup_Common>& type)     // static, declared in the class
//     {
//         FIELDS(type, text, btYes);          // a Ref is found in the layout by its name
//         OPTIONAL_FIELDS(type, icon);        // which a layout may leave out
//         OPERATIONS(type, OnClick_Yes);      // called by buttons and clips
//     }
//
// type.Field("other", &Popup_Common::member) gives a member another name in data.
// type.Base<Monster>() takes over what a base class has described; all popups have theirs already.
// A class that adds nothing to its base needs no Describe. Where a class is defined, its name is made known:
//
//     const AtStart common{[] { Types::Add<Popup_Common, Popup_Info>(); }};
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/value.h"

#include <functional>
#include <memory>
#include <unordered_map>

namespace pugi {
class xml_node;
}

// ---- References

// One reference inside some record or component, as the template reader and the copier see it.
class ReferenceSlot
{
public:
    virtual Object* Target() const = 0;          // the object it points to or whose component it points to
    virtual bool Bind(Object* target) const = 0; // false when that object lacks the component
    virtual ~ReferenceSlot() = default;
};
using ReferenceVisitor = std::function<void(const ReferenceSlot& slot)>;

// ---- Fields

// One field of a class. `owner` is what has the field: a component, or a record inside one.
class FieldInfo
{
public:
    std::string name;
    bool optional = false; // a reference that a layout may leave out

    virtual ~FieldInfo();

    // Takes the value from an attribute, or from a child element of the field's name (for records and lists of them).
    // Paths of references start at `base`. Both give what is wrong, or "".
    virtual std::string Read(void* owner, std::string_view text, Object& base) const = 0;
    virtual std::string ReadElement(void* owner, const pugi::xml_node& element, Object& base) const = 0;
    virtual void Copy(void* from, void* to) const = 0;

    virtual bool HasReferences() const = 0;
    virtual void VisitReferences(void* owner, const ReferenceVisitor& visit) const = 0;
    // A reference or list of references that is still empty takes what the layout offers under the field's name.
    virtual std::string BindByName(void* owner, Object& base) const = 0;

    // For the asset check: what is wrong with a value that could be read ("no such sprite"), or "".
    virtual std::string Fault(void* owner, Object& base) const = 0;
};

// The node that a path in a template names: "child/grandchild", "." for the base itself, "../sibling".
Object* FollowPath(Object& base, std::string_view path);

// ---- Operations

// The argument of a call from data: none, a constant as text, or an object.
struct Argument
{
    std::string text;
    Object* object = nullptr;
    bool given = false;
};

struct OperationInfo
{
    std::function<void(Component&, const Argument&)> call;
    std::function<std::string(const Argument&)> fault; // why the argument doesn't fit, or ""
};

// ---- Types

class Drawable;
class HitArea;
class LayoutGroup;
class RequestsSize;
class TintsBelow;

class TypeInfo
{
public:
    enum Hook : uint16_t
    {
        Frame = 1 << 0,
        LateFrame = 1 << 1,
        PhysicsStep = 1 << 2,
        FirstFrame = 1 << 3,
        TriggerEnter = 1 << 4,
        TriggerStay = 1 << 5,
        TriggerExit = 1 << 6,
        Bumped = 1 << 7,
        ParentChanged = 1 << 8,
        Paused = 1 << 9,
        Quit = 1 << 10
    };

    std::string name;                 // as templates write it; empty until registered
    const TypeInfo* base = nullptr;   // nearest described class above
    int order = 0;                    // hooks run by ascending order, then by age
    uint16_t hooks = 0;               // those that the class overrides
    Component* (*create)() = nullptr; // none for an abstract class
    // Interfaces that are looked for on every component each frame; none for classes without them.
    Drawable* (*asDrawable)(Component&) = nullptr;
    HitArea* (*asHitArea)(Component&) = nullptr;
    TintsBelow* (*asTintsBelow)(Component&) = nullptr;
    RequestsSize* (*asRequestsSize)(Component&) = nullptr;
    LayoutGroup* (*asLayoutGroup)(Component&) = nullptr;
    std::vector<std::unique_ptr<FieldInfo>> fields; // own ones
    std::unordered_map<std::string, OperationInfo> operations;

    explicit TypeInfo(void (*describe)(TypeInfo&));
    ~TypeInfo();
    void AddField(std::string_view fieldName, std::unique_ptr<FieldInfo> field);
    void AddOperation(std::string_view operation, OperationInfo info);

    bool Has(Hook hook) const { return hooks & hook; }
    const FieldInfo* FindField(std::string_view fieldName) const; // base classes included
    const OperationInfo* FindOperation(const std::string& operation) const;
    void CopyFields(const Component& from, Component& to) const;
    void VisitReferences(Component& component, const ReferenceVisitor& visit) const;
    void VisitFields(const std::function<void(const FieldInfo&)>& visit) const; // base classes first
};

namespace Types {

void Add(std::string name, const TypeInfo& type);
const TypeInfo* Find(std::string_view name);

template <class T>
void Add(std::string name)
{
    Add(std::move(name), TypeOf<T>());
}

// As the code writes it, without its namespaces.
template <class T>
constexpr std::string_view NameOfClass()
{
    const std::string_view text = __PRETTY_FUNCTION__; // "… [with T = {anonymous}::Popup_Common; …]"
    const size_t begin = text.find("T = ") + 4;
    const std::string_view name = text.substr(begin, text.find_first_of(";]", begin) - begin);
    return name.substr(name.rfind(':') + 1);
}

template <class... Classes>
void Add()
{
    (Add<Classes>(std::string(NameOfClass<Classes>())), ...);
}

} // namespace Types

// What a file has to say before the program begins: the classes that it defines, the lists of others that it joins. So
// one more popup, page or fighter is one more file, and no list elsewhere names it. Files run in any order: in a list
// where that matters, each entry brings the number of its place.
class AtStart
{
public:
    explicit AtStart(void (*action)());
    static void RunAll(); // each once
};

template <class C>
class TypeBuilder;

#include "engine/templates/type_builder.h" // how the above is made from members; nothing to use directly
