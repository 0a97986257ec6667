/*
 * Finds pictures by name, reads their size from the file and keeps each as a bitmap object under
 * the root, so that a name once found is not searched for again. The search goes through the
 * folders added by dau_addresourcedirectory and dau_addresourcefile, then through FNK_BMPPATH. A
 * picture made from the caller's pixels lies among the same objects but carries the pixels in its
 * state, while a loaded one has only its path and size.
 */
#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <optional>

#include "fenestra/inside/descriptions.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/notices.h"
#include "fenestra/services.h"
#include "fundora/file.h"
#include "os/environment.h"
#include "os/path.h"

// Pictures, and the folders where they and the descriptions lie.

using namespace fenestra;

namespace {

constexpr int largestPicture = 32767;

// The state of a bitmap made by dau_createbitmap. PicturePixels casts without checking the type,
// so a bitmap object must not carry any other state.
struct Picture_s : State_s {
    std::vector<uint32_t> pixels;
};

std::vector<std::string>& PictureFolders() {
    static std::vector<std::string> folders;
    return folders;
}

void AddPictureFolder(const std::string& folder) {
    // The order of the list is the order of the search; a folder added again keeps its first
    // place.
    if (!std::ranges::count(PictureFolders(), folder)) PictureFolders().push_back(folder);
}

template <class Visit>
std::string FirstOf(std::string_view list, Visit visit) {  // folders separated by ';'
    // Stops at the first result that is not empty. For "a;;b" it visits "a", an empty folder and
    // "b"; a ';' at the very end adds no visit.
    while (!list.empty()) {
        const size_t end = std::min(list.find(';'), list.size());
        if (std::string found = visit(std::string(list.substr(0, end))); !found.empty()) return found;
        list.remove_prefix(std::min(end + 1, list.size()));
    }
    return {};
}

// All endings are tried in one folder before the next, so an .svg in an earlier folder wins over a
// .png in a later one.
std::string FindPicture(const std::string& name) {
    const auto inFolder = [&](const std::string& folder) -> std::string {
        for (const char* ending : {"", ".png", ".bmp", ".xbm", ".svg"}) {
            const size_t dot = name.rfind('.');
            // "icon.png" is tried as it stands, "icon" is not, and neither is "themes.d/icon",
            // whose dot lies before the last separator.
            if (!*ending && (dot == std::string::npos || dot < name.find_last_of("/\\") + 1)) continue;  // only a name with an ending
            if (const auto path = os::FindPath((folder.empty() ? "" : folder + '/') + name + ending)) return *path;
        }
        return {};
    };
    // A name with a separator is a path of its own and skips the folders.
    if (name.find_first_of("/\\") != std::string::npos) return inFolder({});
    for (const std::string& folder : PictureFolders())
        if (std::string found = inFolder(folder); !found.empty()) return found;
    return FirstOf(os::GetEnv("FNK_BMPPATH"), inFolder);
}

uint32_t Bytes(const std::string& data, size_t at, bool bigEndian) {
    uint32_t value = 0;
    // The caller makes sure that four bytes follow. The bytes 64, 1, 0, 0 give 320 with the lowest
    // first. Without the cast, bytes above 127 could spread their sign over the rest.
    for (int i = 0; i < 4; ++i) value = value << 8 | static_cast<unsigned char>(data[at + (bigEndian ? i : 3 - i)]);
    return value;
}

// An unreadable file or an unknown format gives 0 by 0, which dau_loadbitmap still accepts as a
// picture.
Size_s PictureSize(const std::string& path) {
    const std::string data = tools::LoadFile(path).value_or("");
    int width = 0, height = 0;
    if (data.starts_with("\x89PNG") && data.size() > 24) {
        width = static_cast<int>(Bytes(data, 16, true));
        height = static_cast<int>(Bytes(data, 20, true));
    } else if (data.starts_with("BM") && data.size() > 26) {
        width = static_cast<int>(Bytes(data, 18, false));
        // A BMP stored from the top row down has a negative height.
        height = std::abs(static_cast<int>(Bytes(data, 22, false)));
    } else if (data.starts_with("<svg")) {
        // Matches only when width and height are the first attributes, in this order.
        std::sscanf(data.c_str(), "<svg width=\"%5d\" height=\"%5d\"", &width, &height);
    } else if (const size_t w = data.find("_width "), h = data.find("_height "); w != std::string::npos && h != std::string::npos) {
        // The text of an XBM: the number follows the 7 characters of "_width " or the 8 of
        // "_height ".
        width = std::atoi(data.c_str() + w + 7);
        height = std::atoi(data.c_str() + h + 8);
    }
    return {std::clamp(width, 0, largestPicture), std::clamp(height, 0, largestPicture)};
}

// An existing object is reused, so the id of a name stays the same when its content is replaced.
Object_s& PictureObject(const char* name) {
    Object_s* picture = SearchRoot("bitmap", name);
    return picture ? *picture : AddObject(Root(), "bitmap", name);
}

}  // namespace

fnk_error dau_addresourcedirectory(const char* folder) {
    if (!folder || !*folder) return FNK_ERROR_REFUSED;
    AddPictureFolder(os::NativePath(folder));
    return FNK_ERROR_OK;
}

fnk_error dau_addresourcefile(const char* file) {
    if (!file || !*file) return FNK_ERROR_REFUSED;
    std::string folder = os::NativePath(file);
    // "res/app.dat" becomes "res/app"; a dot in a parent folder or at the start of the file name
    // is left alone.
    if (const size_t dot = folder.rfind('.'); dot != std::string::npos && dot > folder.rfind('/') + 1) folder.resize(dot);
    if (os::FindPath(folder + "/bitmaps")) AddPictureFolder(folder + "/bitmaps");
    return ReadDescriptions(folder) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

int dau_loadbitmap(const char* name, const char* category) {
    if (!name || !*name) return 0;
    // A known name returns at once, so a different category in a later call has no effect.
    if (const Object_s* known = SearchRoot("bitmap", name)) return known->id;
    const std::string file = FindPicture(name);
    if (file.empty()) return 0;
    const Size_s size = PictureSize(file);
    Object_s& picture = PictureObject(name);
    picture.attributes = {{"FILE", file}, {"WIDTH", size.width}, {"HEIGHT", size.height}, {"CATEGORY", category ? category : ""}};
    return picture.id;
}

int dau_createbitmap(const char* name, int width, int height, const uint32_t* rgb) {
    if (!name || !*name || !rgb || width < 1 || height < 1 || width > largestPicture || height > largestPicture) return 0;
    Object_s& picture = PictureObject(name);
    auto state = std::make_unique<Picture_s>();
    // Copies width times height values, which rgb must hold; the caller may free them afterwards.
    state->pixels.assign(rgb, rgb + static_cast<size_t>(width) * height);
    picture.state = std::move(state);
    // Replaces the whole list, so the FILE of a picture loaded earlier under this name is gone
    // too.
    picture.attributes = {{"WIDTH", width}, {"HEIGHT", height}};
    NotifyObject(Change_e::Changed, picture.id, "WIDTH");
    return picture.id;
}

void* dau_gethinstance() {
    // Only its address counts: it is not null and the same on every call.
    static char instance;  // stands for the host executable
    return &instance;
}

std::vector<uint32_t> fenestra::PicturePixels(int bitmap) {
    const Object_s* picture = FindObject(bitmap);
    // Empty for an unknown id, for another kind of object and for a picture loaded from a file,
    // which has no state here.
    return picture && picture->Is("bitmap") && picture->state ? static_cast<const Picture_s&>(*picture->state).pixels
                                                              : std::vector<uint32_t>();
}
