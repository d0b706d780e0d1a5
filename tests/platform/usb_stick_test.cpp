#include "platform/usb_stick.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/child_process.h"
#include "tests/platform/trial_database.h"

namespace fs = std::filesystem;

namespace {

TEST(UsbStick, IsTheRemovableDiskWithAMediumThatIsNotTheStationsOwn) {
    const fs::path disks = TrialFolder::Path() / "disks";
    const auto add = [&](const char* name, int isRemovable, int size) {
        fs::create_directories(disks / name);
        std::ofstream(disks / name / "removable") << isRemovable << "\n";
        std::ofstream(disks / name / "size") << size << "\n";
    };
    const std::string mounts = disks.string() + "-mounted";
    const auto found = [&] { return platform::RemovableDisk("/mnt/tmp1", disks, mounts); };
    EXPECT_EQ(found(), "");
    add("sda", 0, 1000);
    add("sdb", 1, 0);
    add("sr0", 1, 1000);
    EXPECT_EQ(found(), "");
    add("sdc", 1, 1000);
    EXPECT_EQ(found(), "/dev/sdc");
    std::ofstream(mounts) << "/dev/sdc1 / ext4 rw,relatime 0 0\n";
    EXPECT_EQ(found(), "") << "a CF card that the station runs from";
    add("sdd", 1, 1000);
    std::ofstream(mounts, std::ios::app) << "/dev/sdd1 /mnt/tmp1 vfat ro 0 0\n";
    EXPECT_EQ(found(), "/dev/sdd") << "while it is read";
}

TEST(UsbStick, IsMountedWhereNoFolderWas) {
    if (geteuid() != 0) GTEST_SKIP() << "Only root can mount, so no stick was read.";
    const auto run = [](const std::string& script) {
        return platform::RunChild({"bash", "-c", script}, 30000).Output;
    };
    const std::string folder = TrialFolder::Path() / "stick";
    fs::create_directories(folder + "/files");
    std::ofstream(folder + "/files/update.tar.gz") << "package";
    const std::string image = folder + "/image";
    run("truncate -s 4M " + image + " && /sbin/mkfs.ext2 -q -d " + folder + "/files " + image);
    std::string device = run("/sbin/losetup -f --show " + image);
    if (!fs::exists(image) || device.compare(0, 9, "/dev/loop") != 0)
        GTEST_SKIP() << "This machine lends no loop device, so no stick was read: " << device;
    device.pop_back();
    const std::string place = folder + "/a/new/place";
    for (const char* program : {"first", "next, after one that ended meanwhile"})
        EXPECT_EQ(platform::MountDisk(device, place), 0) << program;
    EXPECT_EQ(run("cat " + place + "/update.tar.gz"), "package");
    EXPECT_TRUE(platform::UsbStick().Unmount(place));
    run("/sbin/losetup -d " + device);
}

}  // namespace
