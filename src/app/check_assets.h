#pragma once

// Prints every fault of templates and tables with its file and line; gives the exit code.
int CheckAssets();
