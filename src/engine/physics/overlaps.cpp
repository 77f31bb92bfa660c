/*
 * Finds what touches each trigger and tells both sides when a contact begins, lasts and ends.
 * FindContacts drops the contacts of removed slots, sorts the entries into grids, compares what
 * each trigger touches with its stored contacts and fills the lists of changes; Report then runs
 * the hooks from these lists. A removed slot is reused only after DropRemoved has ended its
 * contacts. Hooks may turn colliders off midway, so Report asks again before each enter and stay.
 */
#include "engine/physics/overlaps.h"

#include <bit>
#include <numeric>
#include <span>

namespace {

using Overlaps::Entry;

std::vector<Entry> entries; // by slot
std::vector<int> freeSlots;
std::vector<int> removedSlots; // off, and perhaps still in contacts

// ---- Grids

struct Candidate
{
    Vec2 center;
    float reach;
    int slot;
};

// Colliders of one layer and of about one size, either triggers or solid ones. Their cells cover where most of them
// are; what lies outside counts for the cells at the edge. A row of cells is one run of `sorted`.
class Grid
{
public:
    uint32_t layer = 0;
    bool triggers = false;
    std::vector<Candidate> members;

    void Sort();
    // Appends the slots, from `least` on, of those that a circle may touch.
    int Find(Vec2 center, float reach, int least, std::vector<int>& found, int count) const;

private:
    static constexpr int kMostColumns = 64;

    int Column(float x) const { return Cell(x - origin.x); }
    int Row(float y) const { return Cell(y - origin.y); }
    int Cell(float along) const
    {
        return static_cast<int>(std::clamp(along * cellsPerUnit, 0.f, static_cast<float>(columns - 1)));
    }

    std::vector<Candidate> sorted;
    std::vector<int> starts; // of each cell in `sorted`, and the end
    std::vector<int> cells;  // of each member
    Vec2 origin;
    float cellsPerUnit = 0;
    int columns = 1;
    float mostReach = 0;
};

void Grid::Sort()
{
    const int count = static_cast<int>(members.size());
    const float share = 1.f / static_cast<float>(std::max(count, 1));
    Vec2 middle;
    mostReach = 0;
    for (const Candidate& member : members) {
        middle += member.center * share;
        mostReach = std::max(mostReach, member.reach);
    }
    float spread = 0; // mean distance from the middle along an axis, a quarter of the width of an even crowd
    for (const Candidate& member : members)
        spread += (std::abs(member.center.x - middle.x) + std::abs(member.center.y - middle.y)) * 0.5f * share;

    // About two members to a cell: 200 members give 10 columns and so 100 cells.
    columns = std::clamp(static_cast<int>(std::sqrt(static_cast<float>(count) * 0.5f)), 1, kMostColumns);
    // An even crowd 10 wide has a spread of 2.5 and gets a width of 11. The lower limit prevents a
    // division by zero when all members share one place.
    const float width = std::max(spread * 4.4f, 1e-3f);
    origin = middle - Vec2{width, width} * 0.5f;
    cellsPerUnit = static_cast<float>(columns) / width;

    // A counting sort by cell. The counts become running ends, and filling backwards turns each
    // end into a start: counts 2, 0, 1 give ends 2, 2, 3 and then starts 0, 2, 2. The extra entry
    // keeps the total, so the last cell has an end too.
    starts.assign(columns * columns + 1, 0);
    cells.resize(count);
    sorted.resize(count);
    for (int i = 0; i < count; ++i) {
        cells[i] = Row(members[i].center.y) * columns + Column(members[i].center.x);
        ++starts[cells[i]];
    }
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    for (int i = count - 1; i >= 0; --i) // each cell fills from its end, which so becomes its start
        sorted[--starts[cells[i]]] = members[i];
}

int Grid::Find(Vec2 center, float reach, int least, std::vector<int>& found, int count) const
{
    // Members are filed by their centers, so the search widens by the largest reach among them: 2
    // and 0.9 make it look 2.9 each way.
    const float far = reach + mostReach;
    const int left = Column(center.x - far), right = Column(center.x + far);
    const int top = Row(center.y + far);
    for (int row = Row(center.y - far); row <= top; ++row) {
        // The start of the cell after the right one is the end of the run; in the last cell of the
        // grid that is the extra entry.
        const int begin = starts[row * columns + left], end = starts[row * columns + right + 1];
        // Room for every candidate of the run, as each is written before it is judged.
        if (count + end - begin > static_cast<int>(found.size()))
            found.resize((count + end - begin) * 2);
        int* const into = found.data();
        for (const Candidate& candidate : std::span(sorted).subspan(begin, end - begin)) {
            // Written always and kept if it counts: a branch here would be guessed wrong one time in three.
            const float touching = reach + candidate.reach;
            into[count] = candidate.slot;
            count += ((candidate.center - center).LengthSquared() <= touching * touching) & (candidate.slot >= least);
        }
    }
    return count;
}

constexpr int kSizes = 4; // a reach below 1, 4, 16, and more
std::array<Grid, 32 * kSizes * 2> grids;
std::vector<Grid*> usedGrids;

void SortGrids()
{
    for (Grid* grid : usedGrids)
        grid->members.clear();
    usedGrids.clear();
    for (int slot = 0; slot < static_cast<int>(entries.size()); ++slot) {
        const Entry& entry = entries[slot];
        // A layer of 0 would count as bit 32 and lead past the last grid.
        if (!entry.on || !entry.layer || !entry.shape.count)
            continue;
        const int size = (entry.reach >= 1) + (entry.reach >= 4) + (entry.reach >= 16);
        // Layer bit 3, a reach of 5 and solid: size is 2 and the grid is (3 * 4 + 2) * 2 + 0 = 28.
        Grid& grid = grids[(std::countr_zero(entry.layer) * kSizes + size) * 2 + entry.trigger];
        if (grid.members.empty()) {
            grid.layer = entry.layer;
            grid.triggers = entry.trigger;
            usedGrids.push_back(&grid);
        }
        grid.members.push_back({entry.center, entry.reach, slot});
    }
    for (Grid* grid : usedGrids)
        grid->Sort();
}

// ---- Contacts

struct Contact
{
    int other;
    bool reported; // its beginning
    uint64_t age;  // counts up
};
std::vector<std::vector<Contact>> contacts; // by slot of the trigger; of two triggers, the lower slot
uint64_t lastAge = 0;

struct Change
{
    uint64_t age;
    Collider* a;
    Collider* b;
    int slotA, slotB;
};
std::vector<Change> ended, begun, lasting;

std::vector<int> found;
std::vector<uint32_t> marks; // by slot: what the trigger looked at now touches
uint32_t lastMark = 0;

Change Describe(int slot, const Contact& contact)
{
    // Holds pointers to the colliders, because a slot may have a new owner by the time of the
    // report.
    return {contact.age, entries[slot].collider, entries[contact.other].collider, slot, contact.other};
}

void End(int slot, const Contact& contact)
{
    // Whoever was not told of the beginning hears of no end.
    if (contact.reported)
        ended.push_back(Describe(slot, contact));
}

void DropRemoved()
{
    if (removedSlots.empty())
        return;
    // Contacts go before the slots become free; otherwise a new collider in a slot would inherit
    // those of the old one.
    for (int slot = 0; slot < static_cast<int>(contacts.size()); ++slot)
        std::erase_if(contacts[slot], [slot](const Contact& contact) {
            if (entries[slot].on && entries[contact.other].on)
                return false;
            End(slot, contact);
            return true;
        });
    freeSlots.insert(freeSlots.end(), removedSlots.begin(), removedSlots.end());
    removedSlots.clear();
    if (freeSlots.size() == entries.size()) {
        // A new battle must go like one in a new process.
        entries.clear();
        contacts.clear();
        marks.clear();
        freeSlots.clear();
    }
}

bool Touch(const Entry& trigger, const Entry& other)
{
    if (trigger.shape.IsCircle() && other.shape.IsCircle())
        return true; // the caller has compared their circles
    // Bounds first, as they are cheaper to compare than the distance between two shapes.
    return trigger.bounds.Touches(other.bounds) && Distance(trigger.shape, other.shape) <= 0;
}

void FindContactsOf(int slot)
{
    const Entry& trigger = entries[slot];
    int count = 0;
    // A trigger without a shape finds nothing, so all its contacts end below. Two triggers would
    // find each other twice; the lower slot keeps the contact, hence slot + 1.
    if (trigger.shape.count)
        for (const Grid* grid : usedGrids)
            if (trigger.meets & grid->layer)
                count = grid->Find(trigger.center, trigger.reach, grid->triggers ? slot + 1 : 0, found, count);

    // Two fresh numbers for each trigger, so the marks of earlier ones need no clearing. With
    // contacts 4 and 7 and touches 7 and 9, the marks of 7 and 9 become touching, 7 turns to
    // known, 4 ends, and 9, still at touching, begins.
    const uint32_t touching = ++lastMark, known = ++lastMark;
    int kept = 0;
    for (int i = 0; i < count; ++i) {
        const int other = found[i];
        const Entry& entry = entries[other];
        if (!Overlaps::MayMeet(trigger, entry) || !Touch(trigger, entry))
            continue;
        marks[other] = touching;
        found[kept++] = other;
    }
    std::erase_if(contacts[slot], [&](const Contact& contact) {
        if (marks[contact.other] == touching) {
            marks[contact.other] = known;
            return false;
        }
        End(slot, contact);
        return true;
    });
    for (int i = 0; i < kept; ++i)
        if (marks[found[i]] == touching)
            begun.push_back({0, trigger.collider, entries[found[i]].collider, slot, found[i]});
}

// Contacts that go on from an earlier step, for those who want to hear of them again.
void ListLasting()
{
    bool anyHears = false;
    // Uses the marks as flags here, 1 for a collider that hears OnTriggerStay. With lastMark back
    // at 1, the marks of the next step start at 2 and cannot be mistaken for these flags.
    for (int slot = 0; slot < static_cast<int>(entries.size()); ++slot)
        anyHears |= marks[slot] = entries[slot].on && Hears(*entries[slot].collider, TypeInfo::TriggerStay);
    lastMark = 1;
    if (!anyHears)
        return;
    // Contacts found in this step are not reported yet, so a stay does not come together with its
    // enter.
    for (int slot = 0; slot < static_cast<int>(contacts.size()); ++slot)
        for (const Contact& contact : contacts[slot])
            if (contact.reported && marks[slot] | marks[contact.other])
                lasting.push_back(Describe(slot, contact));
}

// ---- Reports

using HookCall = void (Component::*)(Collider&, Collider&);

void TellBoth(const Change& change, TypeInfo::Hook hook, HookCall call)
{
    Tell(*change.a, hook, [&](Component& component) { (component.*call)(*change.a, *change.b); });
    Tell(*change.b, hook, [&](Component& component) { (component.*call)(*change.b, *change.a); });
}

bool StillOn(const Change& change)
{
    return entries[change.slotA].on && entries[change.slotB].on;
}

void ReportEnded()
{
    // Without a test for StillOn: an end is told even when one side is off, which may be the
    // reason for it.
    std::ranges::sort(ended, {}, &Change::age);
    for (const Change& change : ended)
        TellBoth(change, TypeInfo::TriggerExit, &Component::OnTriggerExit);
    ended.clear();
}

} // namespace

int Overlaps::Add(Collider& collider)
{
    int slot;
    if (freeSlots.empty()) {
        slot = static_cast<int>(entries.size());
        entries.emplace_back();
        contacts.emplace_back();
        marks.push_back(0);
    } else {
        slot = freeSlots.back();
        freeSlots.pop_back();
    }
    // Wipes what the former collider of a reused slot left.
    entries[slot] = Entry();
    entries[slot].collider = &collider;
    entries[slot].on = true;
    return slot;
}

void Overlaps::Remove(int slot)
{
    // The entry keeps its collider, which End needs for the report.
    entries[slot].on = false;
    removedSlots.push_back(slot);
}

Entry& Overlaps::At(int slot)
{
    // Add may move the entries, so do not hold the reference across it.
    return entries[slot];
}

const std::vector<Entry>& Overlaps::All()
{
    return entries;
}

void Overlaps::SetShape(Entry& entry, const Shape& shape)
{
    entry.shape = shape;
    // The old bounds, center and reach stay; SortGrids and FindContactsOf test the count before
    // they use them.
    if (!shape.count)
        return;
    entry.bounds = shape.Bounds();
    // Center and reach form a circle around the whole shape, for Grid::Find: bounds of 6 by 8 get
    // a reach of 5.
    entry.center = shape.IsCircle() ? shape.points[0] : entry.bounds.Center();
    entry.reach = shape.IsCircle() ? shape.radius : entry.bounds.Size().Length() * 0.5f;
}

bool Overlaps::MayMeet(const Entry& a, const Entry& b)
{
    // Both sides must accept the other's layer, and colliders of one owner do not meet.
    return a.meets & b.layer && b.meets & a.layer && a.owner != b.owner;
}

void Overlaps::FindContacts()
{
    DropRemoved();
    SortGrids();
    for (int slot = 0; slot < static_cast<int>(entries.size()); ++slot)
        if (entries[slot].on && entries[slot].trigger)
            FindContactsOf(slot);

    // Ages follow Creation, not the order in which slots and grids gave the pairs. Until here each
    // pair has age 0.
    std::ranges::sort(begun, {}, [](const Change& change) { return Creation(*change.a, *change.b); });
    for (Change& change : begun) {
        change.age = ++lastAge;
        contacts[change.slotA].push_back({change.slotB, false, change.age});
    }
    ListLasting();
}

void Overlaps::Report()
{
    ReportEnded();
    for (const Change& change : begun) {
        if (!StillOn(change))
            continue;
        // The contact is still there: turning a collider off leaves the contacts alone until the
        // next DropRemoved.
        std::ranges::find(contacts[change.slotA], change.age, &Contact::age)->reported = true;
        TellBoth(change, TypeInfo::TriggerEnter, &Component::OnTriggerEnter);
    }
    begun.clear();
    std::ranges::sort(lasting, {}, &Change::age);
    for (const Change& change : lasting)
        if (StillOn(change))
            TellBoth(change, TypeInfo::TriggerStay, &Component::OnTriggerStay);
    lasting.clear();
}

void Overlaps::ReportRemoved()
{
    DropRemoved();
    ReportEnded();
}

std::vector<Collider*> Overlaps::ContactsOf(const Collider& collider)
{
    std::vector<std::pair<uint64_t, Collider*>> present;
    // A contact is stored with one of its sides, so the lists of all slots are searched. Contacts
    // whose beginning is not reported yet count too.
    for (int slot = 0; slot < static_cast<int>(contacts.size()); ++slot)
        for (const Contact& contact : contacts[slot]) {
            const Change change = Describe(slot, contact);
            if ((change.a == &collider || change.b == &collider) && StillOn(change))
                present.emplace_back(change.age, change.a == &collider ? change.b : change.a);
        }
    // Ages are unique, so the pointers do not affect the order.
    std::ranges::sort(present);
    std::vector<Collider*> others;
    for (const auto& [age, other] : present)
        others.push_back(other);
    return others;
}
