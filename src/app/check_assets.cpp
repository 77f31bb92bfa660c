#include "app/check_assets.h"

#include "engine/templates/template.h"
#include "rules/checks/data_check.h"

#include <iostream>

int CheckAssets()
{
    std::vector<Problem> problems = CheckData();
    for (Problem& problem : Templates::CheckAll())
        problems.push_back(std::move(problem));

    for (const Problem& problem : problems)
        std::cout << problem.file << ":" << problem.line << ": " << problem.text << "\n";
    std::cout << problems.size() << " faults\n";
    return problems.empty() ? 0 : 1;
}
