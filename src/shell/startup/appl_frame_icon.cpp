#include "shell/startup/appl_frame_icon.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/path.h"
#include "pixela/raster.h"

namespace {

constexpr int longestName = 259, mostIcons = 100;

std::vector<std::string> icons;  // names of the kit's bitmaps; empty where the file has no usable picture
size_t shown = 0;                // the icon whose turn is next

uint32_t word(std::string_view bytes, size_t at, int size) {
    uint32_t value = 0;
    while (size-- > 0) value = value << 8 | (at + size < bytes.size() ? static_cast<unsigned char>(bytes[at + size]) : 0);
    return value;
}
std::string bytesOf(uint32_t value) {
    return {static_cast<char>(value), static_cast<char>(value >> 8), static_cast<char>(value >> 16), static_cast<char>(value >> 24)};
}

// The pictures of an icon file as files of their own: PNG, or a BMP without its first header and with a mask below the picture.
std::vector<std::string> splitIconFile(std::string_view file) {
    constexpr uint32_t fileHeader = 14;
    std::vector<std::string> pictures;
    const int count = static_cast<int>(std::min<uint32_t>(word(file, 4, 2), mostIcons));
    for (int i = 0; i < count; ++i) {
        const size_t entry = 6 + 16 * static_cast<size_t>(i), begin = word(file, entry + 12, 4);
        std::string picture(begin < file.size() ? file.substr(begin, word(file, entry + 8, 4)) : std::string_view());
        if (word(picture, 0, 4) == 40 && picture.size() > 40) {
            const uint32_t depth = word(picture, 14, 2), colours = word(picture, 32, 4);
            const uint32_t palette = depth > 8 ? 0 : 4 * (colours ? colours : 1u << depth);
            picture.replace(8, 4, bytesOf(word(picture, 8, 4) / 2));
            picture.insert(
                0, "BM" + bytesOf(fileHeader + static_cast<uint32_t>(picture.size())) + bytesOf(0) + bytesOf(fileHeader + 40 + palette));
        }
        pictures.push_back(std::move(picture));
    }
    return pictures;
}

std::vector<std::string> readPictures(const char* file) {
    std::string content = tools::LoadFile(file).value_or("");
    if (content.starts_with(std::string_view("\0\0\1\0", 4))) return splitIconFile(content);
    return {std::move(content)};
}

// The name of a new bitmap of the kit, or "".
std::string makeBitmap(const std::string& picture, int number) {
    const std::string copy = picture.empty() ? "" : os::TemporaryFile("icon", "png");
    if (copy.empty()) return {};
    struct Destroy_s {
        void operator()(ras_image_s* image) const { ras_destroy(image); }
    };
    const std::unique_ptr<ras_image_s, Destroy_s> image(tools::SaveFile(copy, picture) ? ras_open(copy.c_str(), 0) : nullptr);
    tool_remove_file(copy);
    if (!image) return {};

    const int width = ras_getwidth(image.get()), height = ras_getheight(image.get());
    std::vector<unsigned char> rgb(static_cast<size_t>(width) * height * 3);
    ras_getdata(image.get(), 0, 0, width, height, rgb.data());
    std::vector<uint32_t> pixels(rgb.size() / 3);
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = rgb[3 * i] << 16 | rgb[3 * i + 1] << 8 | rgb[3 * i + 2];
    std::string name = "frame_icon_" + std::to_string(number);
    return kit_dau_createbitmap(name.c_str(), width, height, pixels.data()) ? name : "";
}

int applSetFrameIcon(const std::string& bitmap) {
    const int frame = bitmap.empty() ? 0 : kit_dao_findobject(1, "frame", "main_frame", 3);
    return frame && kit_dao_setattributes(frame, {{"BITMAP", bitmap}}) == FNK_ERROR_OK;
}

}  // namespace

int applSetFrameIconFromModule() {
    const char* const name = "fnk_defaulticon32";
    return dau_loadbitmap(name, "frame") && applSetFrameIcon(name);
}

int applSetFrameIconFromFile(const char* file, int index) {
    const auto pictures = readPictures(file);
    return index >= 0 && index < static_cast<int>(pictures.size()) && applSetFrameIcon(makeBitmap(pictures[index], mostIcons));
}

int applInitAnimationIcon() {
    const std::string file = optOptions_c::Get().GetString("QZ_ANIMATION_ICON_FILE");
    if (file.empty()) return 0;
    if (file.size() >= longestName) {
        logPrintf(1, "Too long animation icon filename: '%s' maxlen = %d\n", file.c_str(), longestName);
        return 0;
    }
    icons.clear();
    for (const std::string& picture : readPictures(file.c_str())) icons.push_back(makeBitmap(picture, static_cast<int>(icons.size())));
    if (icons.empty() || icons.front().empty()) return 0;
    applRemoveIdleFunction(applAnimateFrameIcon);
    return applAddIdleFunction(optOptions_c::Get().GetInt("QZ_ANIMATION_ICON_INTERVAL"), applAnimateFrameIcon);
}

void applAnimateFrameIcon() {
    if (icons.empty()) return;
    if (shown >= icons.size()) shown = 0;
    applSetFrameIcon(icons[shown++]);
}
