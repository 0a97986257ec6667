#pragma once

#include <filesystem>

class LockedFolder {  // takes no new files during its life, not even from root
public:
    explicit LockedFolder(std::filesystem::path folder);
    ~LockedFolder();
    LockedFolder(const LockedFolder&) = delete;
    LockedFolder& operator=(const LockedFolder&) = delete;

private:
    std::filesystem::path folder;
};
