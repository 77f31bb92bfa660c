// Every game table, read on first use and kept. A table that the server published takes the shipped one's place at the
// next call. References and texts handed out stay valid for the life of the process, also those of a replaced table.
#pragma once

#include "rules/charts/chart.h"
#include "rules/charts/csv_reader.h"

class JsonValue;

class ChartManager
{
public:
    static const ChartTable& GetChart(Chart chart);
    static const ChartSheet& GetSheet(Chart chart);

    static std::string_view GetData(Chart chart, RowId id, std::string_view key, int idx = -1);
    static int GetDataInt(Chart chart, RowId id, std::string_view key, int idx = -1);
    static int64_t GetDataLong(Chart chart, RowId id, std::string_view key, int idx = -1);
    static float GetDataFloat(Chart chart, RowId id, std::string_view key, int idx = -1);
    static int GetClientData(int id, std::string_view key, int idx = -1);
    static float GetClientData_Float(int id, std::string_view key, int idx = -1);

    static bool IsIDExist(Chart chart, RowId id);
    static bool IsKeyExist(Chart chart, RowId id, std::string_view key);
    static bool IsValue(Chart chart, RowId id, std::string_view key);
    static int GetChartCount(Chart chart);
    static int GetMaxIdx(Chart chart, RowId id, std::string_view key);
    static int GetChartMaxParserID(Chart chart);
    static int GetChartMaxParserID(Chart chart, std::string_view key); // of the rows before the first empty cell
    static int JsonToInt(const JsonValue& value);

    static void Add_AB(Chart chart, Chart convert); // reads of `chart` go to `convert`

    // Tables from the server.
    static void SetServerChart(ChartTable table);         // by its name
    static void DropServerChart(const std::string& name); // the shipped one counts again
    static bool HasServerChart(const std::string& name);

    // While one lives, its tables count, such as those of an earlier month. They stay for the life of the process, too.
    class Instead
    {
    public:
        explicit Instead(const std::vector<ChartTable>& tables);
        Instead(const Instead&) = delete;
        ~Instead();

    private:
        std::unordered_map<std::string, const ChartTable*> server;
        int revision;
    };

    static int Revision(); // changes when any table does
    // What `make` works out of tables, which is kept until one of them changes.
    template <auto make>
    static const auto& Keep()
    {
        static auto kept = make();
        static int revision = Revision();
        if (revision != Revision()) {
            kept = make();
            revision = Revision();
        }
        return kept;
    }
    static std::string Fingerprint(); // of all that the tables say: two programs whose rules agree have the same
    static void Reset(); // forgets everything read, set and redirected; ends the life of what was handed out
};
