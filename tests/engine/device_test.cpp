/*
 * Checks the stored device id, the limit on log output, which addresses may not be opened, and how
 * loopback addresses are classed.
 */
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/storage/user_folder.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

namespace {

TEST(Device, IsKnownByOneIdPerUserFolder)
{
    // The process id keeps test runs at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("device-test-" + std::to_string(getpid()));
    SetUserFolder(folder);
    const std::string id = Device::UniqueId();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(Device::UniqueId(), id);
    // Leaves 27 of 32 characters. The temporary stream closes at the end of this statement, so the
    // file is written before the next call.
    std::ofstream(folder / "device") << id.substr(5); // cut off by a crash
    const std::string repaired = Device::UniqueId();
    EXPECT_EQ(repaired.size(), 32u);
    EXPECT_EQ(Device::UniqueId(), repaired);
    std::filesystem::remove_all(folder);
}

TEST(Log, ComplaintsWithoutEndDoNotFillTheDisk)
{
    const std::string line(1000, 'x');
    Log::showsInfo = true; // nothing else needs such lines here
    testing::internal::CaptureStderr();
    // Offers about 5 million bytes. The bounds below ask that a good part is written and the rest
    // held back.
    for (int i = 0; i < 5000; ++i)
        Log::Info("{}", line);
    const size_t written = testing::internal::GetCapturedStderr().size();
    Log::showsInfo = false;
    EXPECT_GT(written, 500'000u);
    EXPECT_LT(written, 2'000'000u);
}

TEST(Device, OpensOnlyPagesAndMails)
{
    // The last one catches a check that only looks for a leading "http".
    for (const char* address : {"", "file:///etc/passwd", "/bin/sh", "javascript:alert(1)", "httpx://a"})
        EXPECT_FALSE(Device::OpenAddress(address)) << address;
}

TEST(Device, ReachesItselfWithoutANetwork)
{
    for (const char* address : {"http://127.0.0.1:8000/user", "http://localhost:80", "http://[::1]/"})
        EXPECT_EQ(Device::NetworkTo(address), Device::Network::Local) << address;
}

} // namespace
