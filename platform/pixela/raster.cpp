/*
 * Holds pictures as tightly packed bytes, reads and writes them through gdk-pixbuf and scales
 * them. Every raster comes from ras_create, which checks the size and takes the memory; ras_open
 * and ras_create_hbitmap fill what it returns. A file passes formatOf and isCut before a decoder
 * sees it, then checkSize while it is being decoded. Access by coordinates is bounded beforehand,
 * by has() for single pixels and by clip() for rectangles, because at() itself checks nothing.
 */
#include "pixela/raster.h"

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

#include "os/new_file.h"

// The struct has no destructor for pixels: they come from calloc in ras_create and are freed in
// ras_destroy, so deleting the struct alone would leak them. depth remembers what was asked for,
// while the layout follows channels(): a raster of depth 8 still has three bytes per pixel.
struct ras_image_s {
    int width, height, depth, flags;
    unsigned char* pixels;

    int channels() const { return depth == 32 ? 4 : 3; }
    size_t stride() const { return size_t(width) * channels(); }
    unsigned char* at(int x, int y) const { return pixels + y * stride() + size_t(x) * channels(); }
    bool has(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
};

namespace {

constexpr int largestSide = 65535;
constexpr size_t largestSize = size_t(2) << 30;
constexpr int64_t mostRead = 150'000'000;  // pixels of a file, such as a scan of the largest sheet. It may be small: one colour packs well
int (*progress)(const char* text, int step, int total) = nullptr;

// Cuts a stretch of `length` places so that it lies within 0 .. end; what is cut off in front moves the other side's start, too.
void clip(int& start, int& other, int& length, int end) {
    // With start -3, length 10 and end 5, cut is 3: start becomes 0, other grows by 3 and length
    // becomes min(7, 5) = 5. A start beyond the end gives a negative length (start 8, end 5: -3),
    // so callers must test for length <= 0. 64 bits keep the negation and the sums from
    // overflowing.
    const int64_t cut = std::max<int64_t>(0, -int64_t(start));
    if (cut >= length) {
        length = 0;
        return;
    }
    length = int(std::min<int64_t>(length - cut, int64_t(end) - (start + cut)));
    start += int(cut);
    other += int(cut);
}

// Copies pixels between rows of three or four bytes each. A new alpha is opaque.
void copyPixels(unsigned char* to, int toChannels, const unsigned char* from, int fromChannels, int count) {
    if (toChannels == fromChannels) {
        std::memmove(to, from, size_t(count) * toChannels);
        return;
    }
    // From four bytes to three the alpha is dropped, not blended in.
    for (; count-- > 0; to += toChannels, from += fromChannels) {
        std::memcpy(to, from, 3);
        if (toChannels == 4) to[3] = 255;
    }
}

// Asks the callback only at rows 0, 64, 128 and so on; its answer -1 stops the scaling. Without a
// callback the work goes on.
bool mayGoOn(int row, int rows) { return row % 64 || !progress || progress("Scaling", row, rows) != -1; }

struct Rectangle_s {
    int x, y, width, height;
};

bool scaleNearest(ras_image_s* to, const ras_image_s* from, const Rectangle_s& part) {
    for (int y = 0; y < to->height; ++y) {
        if (!mayGoOn(y, to->height)) return false;
        // Rounds down, so the last row stays inside: 100 source rows on 40 target rows give 39 *
        // 100 / 40 = 97. The product can exceed 32 bits with sides up to 65,535, hence int64_t.
        const int sourceY = part.y + int(int64_t(y) * part.height / to->height);
        for (int x = 0; x < to->width; ++x)
            copyPixels(to->at(x, y), to->channels(), from->at(part.x + int(int64_t(x) * part.width / to->width), sourceY), from->channels(),
                       1);
    }
    return true;
}

// Each pixel becomes the mean of what it covers. Rows are summed first, then the sums of one row across.
bool scaleAverage(ras_image_s* to, const ras_image_s* from, const Rectangle_s& part) {
    const int channels = from->channels();
    // Source pixels per target pixel. Five columns on two give stepX 2.5: the first target pixel
    // takes columns 0 and 1 with weight 1 / 2.5 = 0.4 each and half of column 2 with 0.2, which
    // adds up to 1. Below 1, when growing, the same formula repeats pixels or blends two
    // neighbours.
    const double stepX = double(part.width) / to->width, stepY = double(part.height) / to->height;
    // One row of the source part, already averaged vertically; it is cleared for each target row.
    std::vector<float> sums(size_t(part.width) * channels);
    for (int y = 0; y < to->height; ++y) {
        if (!mayGoOn(y, to->height)) return false;
        std::ranges::fill(sums, 0.0f);
        const double top = y * stepY, bottom = std::min(top + stepY, double(part.height));
        for (int row = int(top); row < part.height && row < bottom; ++row) {
            const float weight = float((std::min(row + 1.0, bottom) - std::max(double(row), top)) / stepY);
            const unsigned char* source = from->at(part.x, part.y + row);
            for (size_t i = 0; i < sums.size(); ++i) sums[i] += weight * source[i];
        }
        for (int x = 0; x < to->width; ++x) {
            const double left = x * stepX, right = std::min(left + stepX, double(part.width));
            double mean[4] = {0, 0, 0, 0};
            for (int column = int(left); column < part.width && column < right; ++column) {
                const double weight = (std::min(column + 1.0, right) - std::max(double(column), left)) / stepX;
                for (int c = 0; c < channels; ++c) mean[c] += weight * sums[size_t(column) * channels + c];
            }
            unsigned char pixel[4];
            // Rounding errors in the weights can push a mean slightly off, so the clamp keeps the
            // cast to a byte in range.
            for (int c = 0; c < channels; ++c) pixel[c] = (unsigned char)std::clamp(std::lround(mean[c]), 0l, 255l);
            copyPixels(to->at(x, y), to->channels(), pixel, channels, 1);
        }
    }
    return true;
}

int scale(ras_image_s* to, ras_image_s* from, int x, int y, int width, int height, bool average) {
    // Scaling into itself is refused, since it would read pixels that were already overwritten.
    if (!to || !from || to == from) return -1;
    // clip wants a second start to move, but here what remains of the rectangle is stretched over
    // all of `to`, so no offset is needed there.
    int unused = 0;
    clip(x, unused, width, from->width);
    clip(y, unused, height, from->height);
    if (width <= 0 || height <= 0) return -1;
    const Rectangle_s part{x, y, width, height};
    // A scaling stopped by the callback also answers -1, and the rows finished until then stay in
    // `to`.
    return (average ? scaleAverage(to, from, part) : scaleNearest(to, from, part)) ? 0 : -1;
}

// The names are gdk-pixbuf's own loader types, so that ras_open gets exactly one decoder. Null
// means that the file is refused.
const char* formatOf(const std::string& content) {
    constexpr std::pair<std::string_view, const char*> beginnings[] = {{"\x89PNG", "png"}, {"\xff\xd8", "jpeg"}, {"BM", "bmp"},
                                                                       {"GIF8", "gif"},    {"II*", "tiff"},      {"MM", "tiff"},
                                                                       {"#define", "xbm"}, {"/*", "xbm"}};
    for (const auto& [beginning, format] : beginnings)
        if (content.starts_with(beginning)) return format;
    return nullptr;
}

// The decoders fill what is missing of some files with grey.
bool isCut(const std::string& content) {
    if (content.starts_with("\x89PNG")) return content.rfind("IEND") == std::string::npos;
    if (content.starts_with("\xff\xd8")) {
        // An embedded preview can bring an end mark of its own, so finding one is not enough: the
        // last one must lie behind the last scan.
        const size_t end = content.rfind("\xff\xd9"), scan = content.rfind("\xff\xda");  // the end mark follows the last scan
        return end == std::string::npos || scan == std::string::npos || end < scan;
    }
    if (!content.starts_with("BM")) return false;
    // 14 bytes of file header and 40 of information header. The check also keeps the reads below,
    // which go up to byte 34, inside the content.
    if (content.size() < 54) return true;
    const auto number = [&](int at) {
        int32_t value;
        std::memcpy(&value, content.data() + at, 4);
        return GINT32_FROM_LE(value);
    };
    for (const int length : {10, 14})  // of its headers: the decoder takes as much memory as they tell
        if (uint32_t(number(length)) > content.size()) return true;
    if (number(14) < 40 || number(30) != 0) return false;  // compressed: the decoder notices
    // BMP rows are padded to four bytes: 10 pixels of 24 bits are 240 bits, (240 + 31) / 32 * 4 =
    // 32 bytes instead of 30. The height may be negative for rows stored from the top, hence abs
    // below.
    const int64_t row = (int64_t(number(18)) * (number(28) & 0xffff) + 31) / 32 * 4;
    return number(10) + row * std::abs(int64_t(number(22))) > int64_t(content.size());
}

bool isAllowed(int width, int height, int channels) {
    // The lower bound is tested first, so that no negative side reaches the conversion to size_t.
    return std::min(width, height) >= 1 && std::max(width, height) <= largestSide && size_t(width) * height * channels <= largestSize;
}

// Asked before memory is taken for the pixels. Size 0 makes the decoder give up.
void checkSize(GdkPixbufLoader* loader, int width, int height, gpointer) {
    // Counts four bytes per pixel, the larger of the two layouts. mostRead is the tighter limit on
    // the area: 150 million pixels take 600 MB at most, well below largestSize.
    if (!isAllowed(width, height, 4) || int64_t(width) * height > mostRead) gdk_pixbuf_loader_set_size(loader, 0, 0);
}

// A picture that nothing shows through needs no alpha.
bool isOpaque(const unsigned char* pixels, size_t stride, int width, int height) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (pixels[y * stride + size_t(x) * 4 + 3] != 255) return false;
    return true;
}

}  // namespace

ras_image_s* ras_create(int width, int height, int depth, int flags) {
    const bool known = depth == 1 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
    if (!known || !isAllowed(width, height, depth == 32 ? 4 : 3)) return nullptr;
    auto image = std::make_unique<ras_image_s>(ras_image_s{width, height, depth, flags, nullptr});
    const size_t size = image->stride() * height;
    // calloc makes the picture black; for 32 bits the loop below then sets every fourth byte, so
    // that it is opaque as well.
    image->pixels = static_cast<unsigned char*>(std::calloc(size, 1));
    if (!image->pixels) return nullptr;
    if (depth == 32)
        for (size_t i = 3; i < size; i += 4) image->pixels[i] = 255;
    return image.release();
}

ras_image_s* ras_open(const char* path, int) {
    // Passing an error code makes is_regular_file answer false instead of throwing when the path
    // can't be examined.
    std::error_code unknown;
    if (!path || !std::filesystem::is_regular_file(path, unknown)) return nullptr;
    std::ifstream file(path, std::ios::binary);
    const std::string content{std::istreambuf_iterator<char>(file), {}};
    const char* format = formatOf(content);
    if (!format || isCut(content)) return nullptr;
    const std::unique_ptr<GdkPixbufLoader, void (*)(gpointer)> loader(gdk_pixbuf_loader_new_with_type(format, nullptr), g_object_unref);
    if (!loader) return nullptr;
    g_signal_connect(loader.get(), "size-prepared", G_CALLBACK(checkSize), nullptr);
    const bool written = gdk_pixbuf_loader_write(loader.get(), reinterpret_cast<const guchar*>(content.data()), content.size(), nullptr);
    // close stands to the left of && so that it is called even when writing failed.
    const bool whole = gdk_pixbuf_loader_close(loader.get(), nullptr) && written;  // also after a failure
    // The picture belongs to the loader, which is released on return; its pixels are therefore
    // copied into a raster of our own.
    GdkPixbuf* picture = whole ? gdk_pixbuf_loader_get_pixbuf(loader.get()) : nullptr;
    if (!picture) return nullptr;
    const unsigned char* pixels = gdk_pixbuf_read_pixels(picture);
    const size_t stride = gdk_pixbuf_get_rowstride(picture);
    const int channels = gdk_pixbuf_get_n_channels(picture);
    const int width = gdk_pixbuf_get_width(picture), height = gdk_pixbuf_get_height(picture);
    ras_image_s* image = ras_create(width, height, channels == 4 && !isOpaque(pixels, stride, width, height) ? 32 : 24, 0);
    if (!image) return nullptr;
    // Row by row, because gdk-pixbuf may pad its rows while a raster has no padding.
    for (int y = 0; y < height; ++y) copyPixels(image->at(0, y), image->channels(), pixels + y * stride, channels, width);
    return image;
}

ras_image_s* ras_create_hbitmap(ras_image_s* bitmap, void*, int) {
    if (!bitmap) return nullptr;
    ras_image_s* copy = ras_create(bitmap->width, bitmap->height, bitmap->depth, bitmap->flags);
    if (copy) std::memcpy(copy->pixels, bitmap->pixels, bitmap->stride() * bitmap->height);
    return copy;
}

int ras_destroy(ras_image_s* image) {
    if (image) std::free(image->pixels);
    delete image;
    return 0;
}

int ras_write(ras_image_s* image, const char* path, int format) {
    const char* type = format == 1 ? "bmp" : format == 2 ? "tiff" : format == 3 ? "jpeg" : format == 25 ? "png" : nullptr;
    if (!image || !path || !type) return -1;
    // gdk_pixbuf_save reads pairs of option and value up to a null option, so null here ends the
    // list for BMP and TIFF.
    const char* option = format == 3 ? "quality" : format == 25 ? "compression" : nullptr;
    const char* value = format == 3 ? "90" : "3";
    // The pixbuf only borrows the raster's bytes: no release function is given, so they stay with
    // the raster.
    const std::unique_ptr<GdkPixbuf, void (*)(gpointer)> picture(
        gdk_pixbuf_new_from_data(image->pixels, GDK_COLORSPACE_RGB, image->channels() == 4, 8, image->width, image->height,
                                 int(image->stride()), nullptr, nullptr),
        g_object_unref);
    os::NewFile_c file(path);
    const bool isWritten = gdk_pixbuf_save(picture.get(), file.Path().c_str(), type, nullptr, option, value, nullptr);
    // Replace is reached only after a successful save.
    return isWritten && file.Replace() ? 0 : -1;
}

int ras_getwidth(ras_image_s* image) { return image ? image->width : 0; }
int ras_getheight(ras_image_s* image) { return image ? image->height : 0; }
int ras_getdepth(ras_image_s* image) { return image ? image->depth : 0; }
int ras_getflags(ras_image_s* image) { return image ? image->flags : 0; }

int ras_setpixel(ras_image_s* image, int x, int y, unsigned value) {
    if (!image || !image->has(x, y)) return -1;
    // The lowest byte is red: 33023 = 128 * 256 + 255 sets red 255, green 128, blue 0. Without
    // alpha the top eight bits are ignored.
    for (int c = 0; c < image->channels(); ++c) image->at(x, y)[c] = (unsigned char)(value >> (8 * c));
    return 0;
}

unsigned ras_getpixel(ras_image_s* image, int x, int y) {
    if (!image || !image->has(x, y)) return 0;
    unsigned value = 0;
    for (int c = 0; c < image->channels(); ++c) value |= unsigned(image->at(x, y)[c]) << (8 * c);
    return value;
}

int ras_getdata(ras_image_s* image, int x, int y, int width, int height, unsigned char* rgb) {
    if (!image || !rgb) return -1;
    // Taken before clip shortens width, because the buffer keeps the row length the caller asked
    // for. With x = -2 and width 5, rows stay 15 bytes apart and the first pixel lands 6 bytes in.
    const size_t stride = size_t(std::max(width, 0)) * 3;
    int left = 0, top = 0;  // where the first pixel lands in the buffer
    clip(x, left, width, image->width);
    clip(y, top, height, image->height);
    for (int row = 0; row < height && width > 0; ++row)
        copyPixels(rgb + (top + row) * stride + size_t(left) * 3, 3, image->at(x, y + row), image->channels(), width);
    return 0;
}

int ras_scale(ras_image_s* to, ras_image_s* from, int x, int y, int width, int height) {
    // One shrinking side is enough for the average. The size asked for is compared, before
    // clipping; a null `to` is left for scale to refuse.
    return scale(to, from, x, y, width, height, to && (to->width < width || to->height < height));
}

int ras_scale_avgc(ras_image_s* to, ras_image_s* from, int x, int y, int width, int height) {
    return scale(to, from, x, y, width, height, true);
}

unsigned char* ras_pixels(ras_image_s* image) { return image ? image->pixels : nullptr; }
int ras_stride(ras_image_s* image) { return image ? int(image->stride()) : 0; }
