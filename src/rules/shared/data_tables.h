// Tables of the rules that client and service share, one whole set per table version, so that a process may hold
// several. Texts have a header line, a line that is skipped, then rows keyed by their first cell; a header that begins
// with "~" hides its column; "#n" in a cell is a line feed.
#pragma once

#include "engine/time/async.h"

#include <functional>
#include <map>
#include <optional>
#include <ranges>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace DataTable {

using Texts = std::map<std::string, std::string, std::less<>>; // table name → text

class DataModel
{
public:
    virtual ~DataModel() = default;
    virtual void ParseMember(std::string_view /*memberName*/, std::string_view /*value*/) {}
    DataModel& Append(std::string_view memberName, std::string_view value)
    {
        ParseMember(memberName, value);
        return *this;
    }
};

class AccountExpTable : public DataModel
{
public:
    int Level = 0; // the row's key
    int Exp = 0;

    void ParseMember(std::string_view memberName, std::string_view value) override;
};

struct CsvUtil
{
    static std::vector<std::string_view> CsvToLine(std::string_view text); // at line feeds only
    static std::vector<std::string> LineToColumn(std::string_view line);
};

class TableBase
{
public:
    virtual ~TableBase() = default;
    void LoadData(const Texts& texts, std::string_view key); // keeps its rows when there is no such text
    virtual void Clear() = 0;

protected:
    // Feeds one new row through `fill` and keeps it. Throws when the key is bad or taken.
    virtual void Add(const std::string& key, const std::function<void(DataModel&)>& fill) = 0;

private:
    void ParseData(std::string_view name, std::string_view text);
};

int ReadKey(std::string_view text, int*);
inline std::string ReadKey(std::string_view text, std::string*)
{
    return std::string(text);
}

template <class Key, class T>
class KeyTable : public TableBase
{
public:
    const T& GetValue(const Key& key) const { return rows[indices.at(key)]; } // throws when there is none
    auto GetValues(std::function<bool(const T&)> predicate) const
    {
        return rows | std::views::filter(std::move(predicate));
    }
    int GetCount() const { return static_cast<int>(rows.size()); }

    void Clear() override
    {
        rows.clear();
        indices.clear();
    }

protected:
    void Add(const std::string& key, const std::function<void(DataModel&)>& fill) override
    {
        T row;
        fill(row);
        if (!indices.emplace(ReadKey(key, static_cast<Key*>(nullptr)), rows.size()).second)
            throw std::invalid_argument("the key " + key + " stands twice");
        rows.push_back(std::move(row));
    }

private:
    std::vector<T> rows;
    std::unordered_map<Key, size_t> indices;
};

template <class T>
using IntKeyTable = KeyTable<int, T>;
template <class T>
using StringKeyTable = KeyTable<std::string, T>;

class Tables
{
public:
    IntKeyTable<DataTable::AccountExpTable> AccountExpTable;

    static FlowValue<std::optional<std::string>> VersionContext; // without one, DefaultVersion counts
    static std::string DefaultVersion;                           // set at start-up

    // Safe from several threads, but not while somebody reads the same version.
    static void Load(const Texts& texts, const std::string& version);
    static bool VersionExist(const std::string& version);
    static Tables& Instance(); // throws before the first load
};

} // namespace DataTable
