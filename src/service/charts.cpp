#include "service/charts.h"

#include "engine/crypto/crypto.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/storage/user_folder.h"
#include "rules/shared/published_tables.h"
#include "service/service.h"

#include <fstream>
#include <iterator>

namespace {

struct Published
{
    std::string fileId; // changes with the content
    std::string rows;
};
std::map<std::string, Published> charts; // by name

void Publish(const std::filesystem::path& path)
{
    const std::string name = path.stem();
    std::ifstream file(path);
    std::string rows(std::istreambuf_iterator<char>(file), {});
    TakePublishedTable(name, rows);
    charts[name] = {Crypto::Sha256(rows), std::move(rows)};
}

struct Listed
{
    std::string chartId, fileId;
    RECORD(chartId, fileId);
};

std::vector<Listed> GetTable(Call&)
{
    std::vector<Listed> list;
    for (const auto& [name, chart] : charts)
        list.push_back({name, chart.fileId});
    return list;
}
const Route getTable{"/charts", &GetTable};

struct Content
{
    std::string chartId, rows;
    RECORD(chartId, rows);
};

std::vector<Content> GetContents(Call&, const std::vector<std::string>& names)
{
    std::vector<Content> contents;
    for (const auto& [name, chart] : charts)
        if (Contains(names, name))
            contents.push_back({name, chart.rows});
    return contents;
}
const Route getContents{"/charts/contents", &GetContents, "chartIds"};

} // namespace

void ServiceCharts::Load()
{
    std::error_code none; // most services publish nothing
    for (const auto& entry : std::filesystem::directory_iterator(UserFolder() / "charts", none))
        if (entry.path().extension() == ".json")
            try {
                Publish(entry.path());
            } catch (const std::exception& failure) {
                Log::Warning("{} cannot be read, so the shipped table counts: {}", entry.path().string(),
                             failure.what());
            }
}

std::string ServiceCharts::List()
{
    std::string list;
    for (const auto& [name, chart] : charts)
        list += (list.empty() ? "" : ",") + name + ":" + chart.fileId;
    return list;
}

bool ServiceCharts::IsNewest(const std::string& shown)
{
    return shown.empty() || shown == Crypto::Sha256(List());
}
