/*
 * Builds trees of objects from template XML and keeps each finished tree as a prototype under its
 * name. Templates::Find answers from that cache; on a miss a TemplateReader takes the text from a
 * definition or a file, creates the objects, queues the component elements, and then sets their
 * values and binds references. Define and ForgetDefined change the texts and empty the cache, so
 * later calls read again. Check and CheckAll run the same reader without touching the cache,
 * collect its problems and free the tree.
 */
#include "engine/templates/template.h"

#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/objects/layers.h"

#include <pugixml.hpp>

#include <fstream>
#include <map>
#include <set>
#include <sstream>

namespace {

struct Source
{
    std::string file, text;
};

std::map<std::string, Source, std::less<>> defined; // from Define

// Misses too. Never freed: objects may outlive every static.
std::unordered_map<std::string, const Object*>& Prototypes()
{
    static auto& prototypes = *new std::unordered_map<std::string, const Object*>;
    return prototypes;
}

// The exchange leaves an empty map behind, so the next Find of any name reads it again. The
// pointers, null ones of misses included, move to a list that nothing deletes from.
void ForgetPrototypes()
{
    static auto& old = *new std::vector<const Object*>;
    for (const auto& [name, prototype] : std::exchange(Prototypes(), {}))
        old.push_back(prototype);
}

// Template names are unique in the whole folder, so a file may move between domains.
const std::map<std::string, std::filesystem::path, std::less<>>& Files()
{
    // The folder is walked once, at the first call; a file added later isn't seen. The key is the
    // file name without folder and extension, and of two equal ones the first that was met stays.
    static const auto files = [] {
        std::map<std::string, std::filesystem::path, std::less<>> found;
        std::error_code ignored;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(AssetRoot() / "templates", ignored))
            if (entry.path().extension() == ".xml" && !found.emplace(entry.path().stem(), entry.path()).second)
                Log::Error("Two templates are called {}", entry.path().stem().string());
        return found;
    }();
    return files;
}

// A defined text hides a file of the same name.
std::optional<Source> FindSource(std::string_view name)
{
    if (const auto* text = FindValue(defined, name))
        return *text;
    const auto* file = FindValue(Files(), name);
    if (!file)
        return std::nullopt;
    std::ostringstream text;
    text << std::ifstream(*file).rdbuf();
    return Source{std::filesystem::relative(*file, AssetRoot()), text.str()};
}

} // namespace

// Reads one template with all that it uses. First the whole tree of objects and components is built, then all values
// are set in the order in which they were met, so that paths reach every node and the outermost template has the last
// word; at the end the references that nobody named are bound by name.
class TemplateReader
{
public:
    explicit TemplateReader(std::vector<Problem>& newProblems) : problems(newProblems) {}

    // For one call per reader: the documents, the queue and the open names are not cleared, and
    // Report takes the first document for the outermost template.
    Object* Read(std::string_view name)
    {
        const Document* document = Open(name, {});
        // ReadNode relies on this entry: a size of 1 means that it is reading the outermost
        // template itself, and the name lets it notice when a template inside uses this one again.
        open.emplace_back(name);
        Object* root = document ? ReadNode(*document, document->xml.document_element(), nullptr) : nullptr;
        if (!root)
            return nullptr;
        // Later entries overwrite earlier ones. A used template is read before the overrides in
        // its <Use>, so its own color for an Image is set first and the override's color after it.
        for (const Values& values : pending)
            SetValues(values);
        BindByName(*root);
        return root;
    }

    // Call it on the tree that this reader has read, since Report looks up the place of a fault in
    // the reader's queue and origins.
    void CheckValues(Object& object)
    {
        for (Component* component : object.components)
            component->Type().VisitFields(
                [&](const FieldInfo& field) { Report(*component, field, field.Fault(component, object)); });
        for (Object* child : object.children)
            CheckValues(*child);
    }

    static void Free(const Object* object) { delete object; }

private:
    struct Document
    {
        std::string name;
        Source source;
        pugi::xml_document xml;
    };
    // Holds a reference and a node handle, both valid only as long as the reader keeps the
    // document. For a rect attribute the element is the <Object> or <Use> that carries it.
    struct Values // of one component element
    {
        const Document& document;
        pugi::xml_node element;
        Component* component;
    };

    void Report(const Document& document, const pugi::xml_node& node, const std::string& text)
    {
        const auto offset = static_cast<size_t>(std::max<ptrdiff_t>(node.offset_debug(), 0));
        const std::string& source = document.source.text;
        const auto end = source.begin() + static_cast<ptrdiff_t>(std::min(offset, source.size()));
        problems.push_back({document.source.file, 1 + static_cast<int>(std::count(source.begin(), end, '\n')), text});
    }

    // A fault that shows when all is put together: where the outermost template writes the component, or else what has
    // brought it along.
    void Report(const Component& component, const FieldInfo& field, const std::string& fault)
    {
        // Callers hand over each result unasked; an empty text means that there is no fault.
        if (fault.empty())
            return;
        const Document& document = *documents.front();
        // Both choices are nodes of the outermost document, so the offset fits the text in which
        // the lines are counted.
        const auto own = std::ranges::find_if(pending, [&](const Values& values) {
            return values.component == &component && &values.document == &document;
        });
        Report(document, own == pending.end() ? origins[component.object] : own->element,
               component.object->name + ": " + component.Type().name + "." + field.name + ": " + fault);
    }

    // Parses a template and puts the parameters in: those given by the <Use> element, else their defaults.
    const Document* Open(std::string_view name, const pugi::xml_node& use)
    {
        const std::optional<Source> source = FindSource(name);
        // Adds no problem, so the caller has to say that the template is missing. A parse error
        // below does add one.
        if (!source)
            return nullptr;
        const auto& document = documents.emplace_back(std::make_unique<Document>());
        document->name = name;
        document->source = *source;
        if (const auto result = document->xml.load_string(source->text.c_str()); !result) {
            const auto end = source->text.begin() + result.offset;
            problems.push_back({source->file, 1 + static_cast<int>(std::count(source->text.begin(), end, '\n')),
                                result.description()});
            return nullptr;
        }
        std::map<std::string, std::string, std::less<>> parameters;
        for (const pugi::xml_node& parameter : document->xml.document_element().children("Param")) {
            const std::string parameterName = parameter.attribute("name").value();
            // The outermost template is opened with an empty node, which has no attributes, so its
            // parameters all take their defaults.
            const pugi::xml_attribute given = use.attribute(parameterName.c_str());
            parameters[parameterName] = (given ? given : parameter.attribute("value")).value();
        }
        // The values are written into the nodes themselves, which is why each <Use> parses a
        // document of its own. It has to happen before ReadNode: a nested <Use caption="$caption">
        // then passes on the real value.
        PutIn(parameters, document->xml.document_element());
        return document.get();
    }

    static void PutIn(const std::map<std::string, std::string, std::less<>>& parameters, pugi::xml_node node)
    {
        for (pugi::xml_attribute& attribute : node.attributes()) {
            const std::string_view value = attribute.value();
            // Only a value that begins with $ counts, and all after it is the name: "$caption" is
            // replaced, "my $caption" is not. An undeclared name stays as it is written.
            if (value.starts_with('$'))
                if (const auto* given = FindValue(parameters, value.substr(1)))
                    attribute.set_value(given->c_str());
        }
        for (const pugi::xml_node& child : node.children())
            PutIn(parameters, child);
    }

    Object* ReadNode(const Document& document, const pugi::xml_node& node, Object* parent)
    {
        const std::string_view kind = node.name();
        // Inside a used template the origin stays at the element of the outermost one that brought
        // it in.
        if (open.size() == 1)
            origin = node;
        if (kind == "Use") {
            const std::string name = node.attribute("template").value();
            // `open` is the chain of templates around this node, not all that were read. With A
            // using B and B using A it holds A and B when A turns up again; two uses of B side by
            // side are fine, as the first is popped before the second.
            if (Contains(open, name)) {
                Report(document, node, "the template " + name + " uses itself");
                return nullptr;
            }
            const Document* used = Open(name, node);
            if (!used) {
                Report(document, node, "there is no template " + name);
                return nullptr;
            }
            open.push_back(name);
            // The used template's root goes straight under this parent; the <Use> makes no object
            // of its own.
            Object* object = ReadNode(*used, used->xml.document_element(), parent);
            open.pop_back();
            if (object) {
                // When the whole template is a <Use>, its object bears the name of the used
                // template so far and gets that of this one. A name attribute, read next, still
                // wins.
                if (node == document.xml.document_element())
                    object->name = document.name;
                ReadAttributes(document, node, *object, used);
                ReadInside(document, node, *object, true);
            }
            return object;
        }
        if (kind != "Object") {
            Report(document, node, "expected <Object> or <Use>, found <" + std::string(kind) + ">");
            return nullptr;
        }
        // Only the root of a template is named after it; others stay nameless until their name
        // attribute is read.
        auto* object = new Object(node == document.xml.document_element() ? document.name : "");
        object->heldInactive = true;
        origins[object] = origin;
        if (parent) {
            object->Attach(parent);
            object->layer = parent->layer;
        }
        // Attributes come before the inside, because children copy the layer of their parent when
        // they are made.
        ReadAttributes(document, node, *object, nullptr);
        ReadInside(document, node, *object, false);
        return object;
    }

    void ReadAttributes(const Document& document, const pugi::xml_node& node, Object& object, const Document* used)
    {
        for (const pugi::xml_attribute& attribute : node.attributes()) {
            const std::string_view name = attribute.name(), value = attribute.value();
            if (used && (name == "template" ||
                         used->xml.document_element().find_child_by_attribute("Param", "name", attribute.name())))
                continue; // a parameter is nothing else, even if it is called "scale"
            bool good = true;
            if (name == "name")
                object.name = value;
            else if (name == "tag")
                object.tag = value;
            else if (name == "layer")
                good = SetLayer(object, Layers::Find(value));
            else if (name == "active")
                good = ValueText<bool>::Read(value, object.activeSelf);
            else if (name == "position")
                good = ValueText<Vec2>::Read(value, object.local.position);
            else if (name == "rotation")
                good = ValueText<float>::Read(value, object.local.rotation);
            else if (name == "scale")
                good = ValueText<Vec2>::Read(value, object.local.scale);
            else if (name == "mirrored")
                good = ValueText<bool>::Read(value, object.local.mirrored);
            else if (name == "rect")
                good = AddRect(document, node, object);
            else
                Report(document, node, "unknown attribute " + std::string(name));
            if (!good)
                Report(document, node, std::string(name) + ": cannot read \"" + std::string(value) + "\"");
        }
    }

    // Passes the layer on to all descendants. For a <Use> or an override these exist already, and
    // layers they had of their own are replaced. A negative layer changes nothing and is reported
    // as unreadable.
    static bool SetLayer(Object& object, int layer)
    {
        if (layer < 0)
            return false;
        object.layer = layer;
        for (Object* child : object.children)
            SetLayer(*child, layer);
        return true;
    }

    // rect="…" on an object is short for <RectTransform rect="…"/>.
    bool AddRect(const Document& document, const pugi::xml_node& node, Object& object)
    {
        // Only queues the element; SetValues reads the rect itself later. False means that the
        // class RectTransform isn't known.
        const TypeInfo* type = Types::Find("RectTransform");
        if (type)
            pending.push_back({document, node, &ComponentFor(object, *type)});
        return type;
    }

    // Types are compared by address. Finding the existing component is what lets an override
    // change it instead of adding another.
    static Component& ComponentFor(Object& object, const TypeInfo& type)
    {
        for (Component* component : object.components)
            if (&component->Type() == &type)
                return *component;
        return object.Construct(type);
    }

    // Components and children of an <Object>, or the overrides of a <Use>: what is there already is changed.
    void ReadInside(const Document& document, const pugi::xml_node& node, Object& object, bool overrides)
    {
        // Counts for this one element only, so an override may name a class that the used template
        // has given already. A rect attribute isn't counted either: it and a <RectTransform>
        // element fill the same component, the element last.
        std::set<std::string_view> given; // an object has one component of each class
        for (const pugi::xml_node& child : node.children()) {
            const std::string_view kind = child.name();
            // Parameters were dealt with in Open; comments and loose text are no elements.
            if (kind == "Param" || child.type() != pugi::node_element)
                continue;
            // The name may be a path to a deeper part. When nothing is found there, the element
            // goes on to ReadNode and becomes a new child.
            if (kind == "Object" && overrides)
                if (Object* existing = object.Find(child.attribute("name").value())) {
                    const std::string ownName = existing->name; // the attribute was a path
                    ReadAttributes(document, child, *existing, nullptr);
                    existing->name = ownName;
                    // Still as overrides, so that objects nested in this one are looked up as well
                    // before any is created.
                    ReadInside(document, child, *existing, true);
                    continue;
                }
            if (kind == "Object" || kind == "Use") {
                // A child that can't be read gives null and is left out; its problem is recorded
                // and its siblings are still read.
                ReadNode(document, child, &object);
                continue;
            }
            const TypeInfo* type = Types::Find(kind);
            if (!type || !type->create)
                Report(document, child, "unknown class " + std::string(kind));
            else if (!given.insert(kind).second)
                Report(document, child, "a second " + std::string(kind) + ": an object has only one");
            else
                pending.push_back({document, child, &ComponentFor(object, *type)});
        }
    }

    // A fault is recorded and the next attribute goes on, so one reading shows them all.
    void SetValues(const Values& values)
    {
        Component& component = *values.component;
        const bool isRect =
            std::string_view(values.element.name()) == "Object" || std::string_view(values.element.name()) == "Use";
        for (const pugi::xml_attribute& attribute : values.element.attributes()) {
            // The other attributes of an <Object> or <Use> belong to the object, or are
            // parameters, and were handled by ReadAttributes.
            if (isRect && std::string_view(attribute.name()) != "rect")
                continue;
            std::string fault;
            // Tested before the fields, as it is set on the component itself.
            if (std::string_view(attribute.name()) == "enabled")
                fault = ValueText<bool>::Read(attribute.value(), component.enabled) ? "" : "is true or false";
            else if (const FieldInfo* field = component.Type().FindField(attribute.name()))
                fault = field->Read(&component, attribute.value(), *component.object);
            else
                fault = "no such field";
            if (!fault.empty())
                Report(values.document, values.element, component.Type().name + "." + attribute.name() + ": " + fault);
        }
        // The children of such an element are components and objects, not fields.
        if (isRect)
            return;
        // Fields may also be written as child elements named after them.
        for (const pugi::xml_node& child : values.element.children()) {
            if (child.type() != pugi::node_element)
                continue;
            const FieldInfo* field = component.Type().FindField(child.name());
            const std::string fault =
                field ? field->ReadElement(&component, child, *component.object) : "no such field";
            if (!fault.empty())
                Report(values.document, child, component.Type().name + "." + child.name() + ": " + fault);
        }
    }

    // Runs after all values are set and the tree is whole, since a name may belong to any
    // descendant.
    void BindByName(Object& object)
    {
        for (Component* component : object.components)
            component->Type().VisitFields([&](const FieldInfo& field) {
                if (field.HasReferences())
                    Report(*component, field, field.BindByName(component, object));
            });
        for (Object* child : object.children)
            BindByName(*child);
    }

    std::vector<Problem>& problems;
    // Each document has its own allocation, so it stays in place while the list grows: the queue
    // refers to documents, and the nodes in it and in `origins` point into their XML.
    std::vector<std::unique_ptr<Document>> documents;
    // In the order in which they are applied; a component has one entry for each element that
    // writes to it.
    std::vector<Values> pending;
    std::vector<std::string> open; // templates being used, outermost first
    pugi::xml_node origin;         // the element of the outermost one that is being read …
    std::unordered_map<const Object*, pugi::xml_node> origins; // … and that brought each object
};

const Object* Templates::Find(std::string_view name)
{
    // A known miss returns null here, without reading or logging again.
    if (const auto* known = FindValue(Prototypes(), std::string(name)))
        return *known;
    std::vector<Problem> problems;
    // The reader and its documents are gone after this statement. The tree stays, as the reader
    // deletes nothing by itself, and problems hold copies of their texts.
    const Object* prototype = TemplateReader(problems).Read(name);
    for (const Problem& problem : problems)
        Log::Error("{}:{}: {}", problem.file, problem.line, problem.text);
    if (!prototype)
        Log::Error("There is no template {}", name);
    return Prototypes()[std::string(name)] = prototype;
}

bool Templates::Has(std::string_view name)
{
    // True even for a template whose XML can't be parsed.
    return defined.contains(name) || Files().contains(name);
}

// All templates are read anew, as others may use this one. The old prototypes stay in memory: code may still hold them.
const Object* Templates::Define(std::string name, std::string_view xml)
{
    // Replaces an earlier definition. The name also stands in for the file in reported problems.
    defined[name] = {name, std::string(xml)};
    ForgetPrototypes();
    return Find(name);
}

void Templates::ForgetDefined()
{
    defined.clear();
    ForgetPrototypes();
}

std::vector<Problem> Templates::Check(std::string_view name)
{
    std::vector<Problem> problems;
    TemplateReader reader(problems);
    if (Object* prototype = reader.Read(name)) {
        // Has to be the same reader, while its documents are still there.
        reader.CheckValues(*prototype);
        // This tree never entered the cache, so nobody else holds it.
        TemplateReader::Free(prototype);
    } else if (problems.empty())
        problems.push_back({std::string(name), 0, "there is no such template"});
    return problems;
}

std::vector<Problem> Templates::CheckAll()
{
    // First only the <Use> elements of every file are collected. Templates that no other uses are
    // then checked, each with all that it brings along.
    std::map<std::string, std::set<std::string>> uses;
    std::set<std::string> used;
    for (const auto& [name, file] : Files()) {
        pugi::xml_document document;
        document.load_file(file.c_str());
        for (const pugi::xpath_node& use : document.select_nodes("//Use"))
            uses[name].insert(use.node().attribute("template").value());
        used.insert(uses[name].begin(), uses[name].end());
    }
    std::vector<Problem> problems;
    std::set<std::string> seen; // checked, alone or inside another
    // Marks a template and all that it uses, directly or through others. It ends even when they
    // use each other, as a name is inserted only once.
    const std::function<void(const std::string&)> see = [&](const std::string& name) {
        if (seen.insert(name).second)
            std::ranges::for_each(uses[name], see);
    };
    const auto check = [&](const std::string& name) {
        std::ranges::move(Check(name), std::back_inserter(problems));
        see(name);
    };
    for (const auto& [name, file] : Files())
        if (!used.contains(name))
            check(name);
    // Example: A uses B, while D and E use each other. The first loop checks A and marks A and B;
    // D and E are both used, so they are left. Here D is checked, which marks E too, and E is
    // skipped.
    for (const auto& [name, file] : Files()) // what is left uses itself
        if (!seen.contains(name))
            check(name);
    return problems;
}
