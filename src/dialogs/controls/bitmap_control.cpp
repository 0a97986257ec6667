/*
 * Shows labelled pictures through the kit's selector and finds the images by name. SetBitmaps
 * hands the selector only indices and labels; GetBitmap turns an index into an image, loads it at
 * the first request and keeps the result. Selection and activation come back from the selector and
 * go on to the handler, if there is one.
 */
#include "dialogs/controls/bitmap_control.h"

#include <algorithm>

#include "base/kit/fenestra_interface.h"
#include "base/process/appl_path.h"
#include "base/process/appl_resources.h"
#include "os/text.h"
#include "pixela/raster.h"

namespace {

// The order of the list is the order of the search. A duplicate keeps its first place and also
// answers true.
bool addOnce(std::vector<std::string>& names, const std::string& name) {
    if (!std::ranges::count(names, name)) names.push_back(name);
    return true;
}

ras_image_s* openResource(const std::string& library, const std::string& name) {
    if (!grSetResourceDLL(library.c_str())) return nullptr;
    // The folder is fetched while the library is set, and the library is reset before any further
    // return.
    const std::string folder = grResourceFolder();
    grResetResourceDLL();
    if (folder.empty()) return nullptr;
    for (const char* extension : {".png", ".bmp"})
        if (ras_image_s* image = ras_open(applJoinPath(folder, "bitmaps/" + name + extension).c_str(), 0)) return image;
    return nullptr;
}

}  // namespace

diaCommonBitmapControl_ci::diaCommonBitmapControl_ci(const char* frame, const char* subframe, int bitmapWidth, int bitmapHeight,
                                                     const char* labelFont, CommonBitmapControlHandler_c* handler)
    : handler(handler) {
    selector->Create(frame, subframe, bitmapWidth, bitmapHeight, labelFont);
    selector->SetHandler(this);
}

bool diaCommonBitmapControl_ci::AddResourceLibrary(const std::string& library) { return addOnce(libraries, library); }

bool diaCommonBitmapControl_ci::AddBitmapFolder(const std::string& folder) {
    // Ends in a slash because Load puts the file name straight behind it.
    return addOnce(folders, NormalizePathSeparators(folder + '/'));
}

// "Bolt" becomes "Bolt.bmp". Without a slash in it, each library is tried with "bitmaps/Bolt.png"
// and then "bitmaps/Bolt.bmp", then each folder with "Bolt.bmp", and last the name as it is. A
// pointer without an image means not found.
diaCommonBitmapControl_ci::Bitmap_t diaCommonBitmapControl_ci::Load(const std::string& name) const {
    const auto owned = [](ras_image_s* image) { return Bitmap_t(image, ras_destroy); };
    const std::string file = NormalizePathSeparators(os::ToLower(name).ends_with(".bmp") ? name : name + ".bmp");
    if (file.find('/') == file.npos) {
        for (const std::string& library : libraries)
            if (ras_image_s* image = openResource(library, PathRemoveExtension(file))) return owned(image);
        for (const std::string& folder : folders)
            if (ras_image_s* image = ras_open((folder + file).c_str(), 0)) return owned(image);
    }
    return owned(ras_open(file.c_str(), 0));
}

bool diaCommonBitmapControl_ci::SetBitmaps(std::span<const std::string> names, std::span<const std::string> labels) {
    if (names.size() != labels.size()) return false;
    std::vector<kitLabelledBitmap_t> cells;
    bitmaps.clear();
    for (size_t i = 0; i < names.size(); ++i) {
        bitmaps.push_back({names[i], std::nullopt});
        cells.push_back({static_cast<int>(i), labels[i]});
    }
    selector->SetBitmaps(std::move(cells));
    return true;
}

bool diaCommonBitmapControl_ci::GetSelection(std::vector<int>& indices) const {
    indices.insert(indices.end(), selector->GetSelection().begin(), selector->GetSelection().end());
    return true;
}

bool diaCommonBitmapControl_ci::Select(int index) {
    selector->SetSelection({&index, 1});
    return true;
}

// An empty optional means not tried yet, a null picture in it means tried and not found, so a
// failed search isn't repeated. The image stays owned by this control, and SetBitmaps lets go of
// it.
ras_image_s* diaCommonBitmapControl_ci::GetBitmap(int index) {
    if (index < 0 || index >= std::ssize(bitmaps)) return nullptr;
    auto& [name, bitmap] = bitmaps[size_t(index)];
    if (!bitmap) bitmap = Load(name);
    if (!*bitmap && !missing && !missingName.empty()) missing = Load(missingName);
    return *bitmap ? bitmap->get() : missing.get();
}

void diaCommonBitmapControl_ci::OnSelectionChanged() {
    if (handler) handler->OnSelectionChanged();
}

void diaCommonBitmapControl_ci::OnActivated(int index) {
    if (handler) handler->OnActivated(index);
}

void diaCreateColourSwatchBitmap(int red, int green, int blue, int width, int height, const char* name) {
    if (width < 1 || height < 1) return;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * height);
    // The pixels start as 0, black, and only the inside is filled. At 4 by 3 that is row 1 alone,
    // pixels 5 and 6; a width or height below 3 leaves everything black.
    for (int y = 1; y < height - 1; ++y)
        std::fill_n(pixels.begin() + static_cast<ptrdiff_t>(y) * width + 1, width - 2, red * 65536 + green * 256 + blue);
    kit_dau_createbitmap(name, width, height, pixels.data());
}
