// Database: one SQLite file. Values are bound, never written into the statement; statements are prepared once, so pass
// literals. Every fault is a DatabaseError.
//
//     database.Do("INSERT INTO account (id, name) VALUES (?, ?)", id, name);
//     for (const auto& [id, name] : database.All<std::string, std::string>("SELECT id, name FROM account"))
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

struct DatabaseError : std::runtime_error
{
    DatabaseError(int newCode, const std::string& text) : std::runtime_error(text), code(newCode) {}
    const int code;        // SQLite's own
    bool IsDamage() const; // of the file
    bool IsDiskFull() const;
};

class Database
{
public:
    enum Opening
    {
        WithLog,
        AsItIs // who only reads it changes neither its head nor its date
    };
    explicit Database(const std::filesystem::path& file, Opening opening = WithLog);
    ~Database();

    static void SetAside(const std::filesystem::path& file); // for whoever can still make something of it

    void Execute(const char* statements); // several, without values or rows

    template <class... Values>
    int Do(const char* sql, const Values&... values) // how many rows it changed
    {
        Cursor cursor(*this, sql);
        cursor.BindAll(values...);
        while (cursor.Next()) {
        }
        return Changes();
    }
    template <class... Columns, class... Values>
    std::vector<std::tuple<Columns...>> All(const char* sql, const Values&... values)
    {
        Cursor cursor(*this, sql);
        cursor.BindAll(values...);
        std::vector<std::tuple<Columns...>> rows;
        while (cursor.Next())
            rows.push_back(cursor.Row<Columns...>(std::index_sequence_for<Columns...>()));
        return rows;
    }
    template <class... Columns, class... Values>
    std::optional<std::tuple<Columns...>> First(const char* sql, const Values&... values)
    {
        Cursor cursor(*this, sql);
        cursor.BindAll(values...);
        if (!cursor.Next())
            return std::nullopt;
        return cursor.Row<Columns...>(std::index_sequence_for<Columns...>());
    }

    template <class Column, class... Values>
    std::optional<Column> Get(const char* sql, const Values&... values) // the only column of the first row
    {
        const auto row = First<Column>(sql, values...);
        return row ? std::optional(std::get<0>(*row)) : std::nullopt;
    }
    template <class... Values>
    bool Has(const char* sql, const Values&... values) // any row
    {
        return First<>(sql, values...).has_value();
    }

    // All of it or, unless it was committed, nothing. A commit has reached the disk when it returns.
    class Transaction
    {
    public:
        explicit Transaction(Database& newDatabase);
        Transaction(const Transaction&) = delete;
        ~Transaction();
        void Commit();

    private:
        Database& database;
        bool isOpen = true;
    };

    // While one lives, commits don't wait for the disk: for what comes often, in no other transaction. A crash costs
    // nothing of it, a power cut perhaps the last seconds.
    class Hurry
    {
    public:
        explicit Hurry(Database& newDatabase);
        Hurry(const Hurry&) = delete;
        ~Hurry();

    private:
        Database& database;
    };

private:
    struct Connection;

    class Cursor
    {
    public:
        Cursor(Database& database, const char* sql);
        Cursor(const Cursor&) = delete;
        ~Cursor();

        template <class... Values>
        void BindAll(const Values&... values)
        {
            int place = 0;
            (BindOne(++place, values), ...);
        }
        bool Next();

        template <class... Columns, size_t... place>
        std::tuple<Columns...> Row(std::index_sequence<place...>) const
        {
            return {Read<Columns>(static_cast<int>(place))...};
        }

    private:
        template <class V>
        void BindOne(int place, const V& value)
        {
            if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
                Bind(place, static_cast<int64_t>(value));
            else
                Bind(place, std::string_view(value));
        }
        template <class V>
        V Read(int column) const
        {
            if constexpr (std::is_integral_v<V> || std::is_enum_v<V>)
                return static_cast<V>(Number(column));
            else
                return Text(column);
        }
        void Bind(int place, int64_t value);
        void Bind(int place, std::string_view text);
        int64_t Number(int column) const;
        std::string Text(int column) const;

        Connection& connection;
        void* statement;
    };

    int Changes() const;

    std::unique_ptr<Connection> connection;
};
