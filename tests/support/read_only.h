#pragma once

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <filesystem>

namespace test {

/// Makes a file or a whole folder read-only while this object lives, even for the administrator.
class ReadOnly {
  public:
    explicit ReadOnly(std::filesystem::path path) : _path(std::move(path)) {
        Allow(false);
        SetPower(false);
    }
    ~ReadOnly() {
        SetPower(true);
        Allow(true);
    }
    ReadOnly(const ReadOnly&) = delete;
    ReadOnly& operator=(const ReadOnly&) = delete;

  private:
    void Allow(bool isWritable) {
        namespace fs = std::filesystem;
        const auto change = isWritable ? fs::perm_options::add : fs::perm_options::remove;
        constexpr auto Write = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
        fs::permissions(_path, Write & (isWritable ? fs::perms::owner_write : fs::perms::all), change);
        if (!fs::is_directory(_path)) return;
        for (const auto& file : fs::recursive_directory_iterator(_path))
            fs::permissions(file, isWritable ? fs::perms::owner_write : Write, change);
    }
    /// Allows or forbids this thread to ignore the permissions of files. Threads that are started later
    /// inherit that.
    static void SetPower(bool isStrong) {
        __user_cap_header_struct who{_LINUX_CAPABILITY_VERSION_3, 0};
        __user_cap_data_struct powers[2]{};
        if (syscall(SYS_capget, &who, powers) != 0) return;
        constexpr uint32_t Override = 1u << CAP_DAC_OVERRIDE;
        powers[0].effective = isStrong ? powers[0].effective | (powers[0].permitted & Override)
                                       : powers[0].effective & ~Override;
        syscall(SYS_capset, &who, powers);
    }

    std::filesystem::path _path;
};

}  // namespace test
