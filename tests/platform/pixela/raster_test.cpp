/*
 * Checks the raster functions by putting known pixels in and reading them back. One test sends a
 * painted picture through files and then offers the reader damaged, missing and unsupported ones;
 * the other compares scaled and clipped pixels with values worked out by hand. Raster owns what
 * ras_create and ras_open return, so a check that leaves a test early still frees it.
 */
#include "pixela/raster.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <memory>

#include "support/folders.h"

namespace {

struct Destroy {
    void operator()(ras_image_s* r) const { ras_destroy(r); }
};
using Raster = std::unique_ptr<ras_image_s, Destroy>;

constexpr unsigned red = 0x0000ff, green = 0x00ff00, blue = 0xff0000;

Raster sample(int width, int height, int depth = 24) {  // quarters: red, green / blue, grey steps
    Raster r(ras_create(width, height, depth, 16));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // At 40x30 the pixel (5, 5) is red, as 10 < 40 and 10 < 30. Doubling the coordinate
            // avoids rounding when a side is odd.
            const bool right = 2 * x >= width, low = 2 * y >= height;
            const unsigned colour = !low ? (right ? green : red) : right ? 0x010101u * (x % 4 * 60) : blue;
            ras_setpixel(r.get(), x, y, colour | (depth == 32 ? 0xff000000 : 0));
        }
    return r;
}

bool equal(ras_image_s* a, ras_image_s* b) {
    // The pixels of b are passed without an end, so the sizes and strides must agree before
    // std::equal runs.
    return ras_getwidth(a) == ras_getwidth(b) && ras_getheight(a) == ras_getheight(b) && ras_stride(a) == ras_stride(b) &&
           std::equal(ras_pixels(a), ras_pixels(a) + ras_stride(a) * ras_getheight(a), ras_pixels(b));
}

}  // namespace

TEST(Raster, FilesComeBackAndBrokenOnesDoNot) {
    const TemporaryFolder folder;
    const Raster picture = sample(40, 30);
    for (const auto& [format, exact] : {std::pair{25, true}, {1, true}, {2, true}, {3, false}}) {
        SCOPED_TRACE(format);
        const std::string path = folder / "picture";  // told by content: no extension
        ASSERT_EQ(ras_write(picture.get(), path.c_str(), format), 0);
        const Raster back(ras_open(path.c_str(), 0));
        ASSERT_TRUE(back);
        // The inexact format may shift colours a little, so it is held just to the loose limits
        // below.
        EXPECT_TRUE(!exact || equal(picture.get(), back.get()));
        EXPECT_GT(ras_getpixel(back.get(), 5, 5) & 0xff, 200u) << "red stays red";
        EXPECT_LT(ras_getpixel(back.get(), 5, 5) >> 16, 50u);

        const std::string content = readFile(path);
        for (const double part : {0.1, 0.5, 0.9}) {
            writeFile(path, content.substr(0, size_t(content.size() * part)));
            EXPECT_FALSE(Raster(ras_open(path.c_str(), 0))) << "cut to " << part;
        }
    }
    const Raster transparent = sample(8, 8, 32);
    ras_setpixel(transparent.get(), 1, 1, 0x80030201);
    ASSERT_EQ(ras_write(transparent.get(), (folder / "a.png").c_str(), 25), 0);
    EXPECT_EQ(ras_getpixel(Raster(ras_open((folder / "a.png").c_str(), 0)).get(), 1, 1), 0x80030201u);

    // XBM puts the leftmost pixel in the lowest bit: 0x01 sets (0, 0) and leaves (1, 0) clear.
    writeFile(folder / "x", "#define x_width 8\n#define x_height 2\nstatic char x_bits[] = {\n 0x01, 0x80};\n");
    const Raster bits(ras_open((folder / "x").c_str(), 0));
    ASSERT_TRUE(bits) << "XBM";
    EXPECT_NE(ras_getpixel(bits.get(), 0, 0) & 0xffffff, ras_getpixel(bits.get(), 1, 0) & 0xffffff);

    EXPECT_FALSE(ras_open((folder / "missing.png").c_str(), 0));
    EXPECT_EQ(ras_write(picture.get(), (folder / "no/such/folder.png").c_str(), 25), -1);
    EXPECT_EQ(ras_write(picture.get(), (folder / "p.gif").c_str(), 7), -1);
    EXPECT_FALSE(std::filesystem::exists(folder / "p.gif"));
}

TEST(Raster, CopiesAndScales) {
    const Raster small(ras_create(3, 3, 24, 16)), one(ras_create(1, 1, 24, 0)), large(ras_create(6, 6, 24, 0));
    // The rows become 0 20 40, 60 80 100 and 120 140 160. Their mean is 720 / 9 = 80, and (3, 4)
    // of the doubled raster falls on (1, 2), which is 140.
    for (int i = 0; i < 9; ++i) ras_setpixel(small.get(), i % 3, i / 3, i * 20);
    ASSERT_EQ(ras_scale(one.get(), small.get(), 0, 0, 3, 3), 0);
    EXPECT_EQ(ras_getpixel(one.get(), 0, 0), 80u) << "the mean";
    ASSERT_EQ(ras_scale(large.get(), small.get(), 0, 0, 3, 3), 0);
    EXPECT_EQ(ras_getpixel(large.get(), 3, 4), 140u) << "the nearest";
    const Raster two(ras_create(2, 1, 24, 0));
    ASSERT_EQ(ras_scale_avgc(two.get(), small.get(), 0, 0, 3, 1), 0);
    EXPECT_EQ(ras_getpixel(two.get(), 1, 0), 33u) << "a third of 20, two thirds of 40";

    // Over the edges
    unsigned char rgb[2 * 2 * 3];
    std::ranges::fill(rgb, 9);
    // The window covers x -1..0 and y 2..3, so just (0, 2) with its 120 lies inside. The 9 is no
    // multiple of 20 and so shows which bytes were left alone.
    ras_getdata(small.get(), -1, 2, 2, 2, rgb);
    EXPECT_EQ(std::vector<int>({rgb[0], rgb[3], rgb[6]}), std::vector<int>({9, 120, 9})) << "only what lies in the raster is written";

    EXPECT_FALSE(ras_create(0, 5, 24, 0));
    // 65535 * 65535 * 3 bytes don't fit in 32 bits, so a wrapped product could pass for a small
    // raster.
    EXPECT_FALSE(ras_create(65535, 65535, 24, 0)) << "12 GB";
}
