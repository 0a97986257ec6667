/*
 * Keeps one raster for each name, with a count of its drawn uses. kit_acquire_bitmap and
 * kit_release_bitmap change the count; the callbacks of the kit don't, so a painted picture stays
 * loaded while drawings use it, and one that was read only for a preview goes when the kit
 * releases it.
 */
#include "commands/kit/presentation_bitmaps.h"

#include <unordered_map>

#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "pixela/raster.h"

namespace {

struct Bitmap_s {
    // A failed read is kept as well, and not tried again while the entry lasts.
    ras_image_s* raster;
    int uses = 0;
};

auto& bitmaps() {
    static std::unordered_map<std::string, Bitmap_s> byName;
    return byName;
}

ras_image_s* read(const std::string& name) {
    return ras_open(tools::LocateFile(optOptions_c::Get().GetString("GRK_SYMBOLPATH"), name).c_str(), 0);
}

void forget(std::unordered_map<std::string, Bitmap_s>::iterator entry) {
    ras_destroy(entry->second.raster);
    bitmaps().erase(entry);
}

}  // namespace

void kit_acquire_bitmap(const std::string& name) {
    const auto [entry, isNew] = bitmaps().try_emplace(name);
    if (isNew) entry->second.raster = read(name);
    ++entry->second.uses;
}

void kit_release_bitmap(const std::string& name) {
    const auto entry = bitmaps().find(name);
    // An unknown name is ignored.
    if (entry != bitmaps().end() && !--entry->second.uses) forget(entry);
}

ras_image_s* AcquireBitmapCallback(const char* name) {
    const auto [entry, isNew] = bitmaps().try_emplace(name);
    if (isNew) entry->second.raster = read(name);
    return entry->second.raster;
}

int ReleaseBitmapCallback(const char* name) {
    if (const auto entry = bitmaps().find(name); entry != bitmaps().end() && !entry->second.uses) forget(entry);
    return 0;
}
