/*
 * Writes small drawings as text, lets the import library read them and compares what it reports
 * with the expected wording. The helper read() loads the library, hands it callbacks that append
 * colours, shapes and coordinates to the shared string heard, and returns that text with a mark
 * for the outcome. heard is emptied at the start of a read, so results are handed out as copies.
 * The tests go from entities, layers and blocks to damaged files and to curves given by their
 * points.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <sstream>
#include <string>

#include "quillet/interface.h"
#include "support/folders.h"

namespace {

std::string heard;

// Rounding to thousandths hides the noise of the arithmetic, and adding 0.0 turns a negative zero
// into 0, which would print as "-0". count is in points, each is the numbers per point: 3, or 2
// for flat ones.
void hear(const char* what, int count, const double* numbers, int each) {
    heard += what;
    for (int i = 0; i < count * each; ++i) {
        char text[32];
        std::snprintf(text, sizeof text, " %.4g", std::round(numbers[i] * 1000) / 1000 + 0.0);
        heard += text;
    }
    heard += "\n";
}

// Reads a file as the program does: the library by name, the interface by its exports.
std::string read(const std::string& path, bool flat = false) {
    void* library = dlopen((runFolder() + "/bin/libquillet-105.so").c_str(), RTLD_NOW);
    if (!library) return dlerror();
    dwgImportInterface_i* reader = reinterpret_cast<createInterface_t*>(dlsym(library, "createInterface"))();
    heard.clear();
    // The interface takes untyped pointers, so the compiler does not check the signatures below.
    // The + makes a function pointer of a lambda, which works only without captures; that is why
    // the callbacks write to a global.
    const auto callback = [](auto* function) { return reinterpret_cast<void*>(function); };
    reader->SetColourIndex(callback(+[](int index) {
        heard += std::to_string(index) + " ";
        return 1;
    }));
    reader->SetFont(
        callback(+[](const char* name, char* found) { return std::snprintf(found, 256, "%s/fonts/%s", runFolder().c_str(), name); }));
    reader->SetFace(callback(+[](int n, const double* xyz, const int16_t* edges) {
        hear(("face" + std::to_string(edges[0]) + std::to_string(edges[1])).c_str(), n, xyz, 3);
        return 1;
    }));
    reader->SetSolid(callback(+[](int n, const double* xyz, double, const double*) {
        hear("solid", n, xyz, 3);
        return 1;
    }));
    // A thickness hides the direction: "mirrored" appears only for thin lines whose normal points
    // down.
    reader->SetPolyline(callback(+[](int n, const double* xyz, double thickness, const double* normal) {
        hear(thickness != 0 ? "thick" : normal[2] < 0 ? "mirrored" : "line", n, xyz, 3);
        return 1;
    }));
    reader->SetFlatPolyline(callback(+[](int n, const double* xy) {
        hear("flat", n, xy, 2);
        return 1;
    }));
    const dwgReadOptions_s options{13, flat};
    const int answer = reader->Read(nullptr, path.c_str(), flat, 0, &options);
    // The reader goes back through the library's own export, and before dlclose, since its code
    // lives in the library.
    EXPECT_TRUE(reinterpret_cast<deleteInterface_t*>(dlsym(library, "deleteInterface"))(reader));
    dlclose(library);
    return answer == 1 ? heard : answer == dwgReadInPart ? "in part: " + heard : "failed";
}

// "0 LINE" becomes the group code 0 and its value LINE on lines of their own, so no value in these
// tests can hold a blank.
std::string dxf(const std::string& text) {  // blanks stand for line ends
    std::string lines = text;
    std::ranges::replace(lines, ' ', '\n');
    return lines + "\n";
}

}  // namespace

TEST(DrawingReader, ReadsEntitiesAndBlocks) {
    const TemporaryFolder folder;
    const std::string path = folder / "a.dwg";
    // Ends inside the ENTITIES section; a case adds its entities and closes it. The block has its
    // base at (1, 0) and inserts itself under a name in other case.
    const std::string start =
        "0 SECTION 2 TABLES 0 TABLE 2 LAYER 0 LAYER 2 Red 62 1 0 LAYER 2 Off 62 -3 0 LAYER 2 Frozen 62 3 70 1 0 STYLE 2 Notes 3 "
        "romsim.glfon 0 ENDTAB 0 ENDSEC "
        "0 SECTION 2 BLOCKS 0 BLOCK 2 Bolt 10 1 20 0 30 0 0 LINE 8 0 62 0 10 1 20 0 11 2 21 0 0 INSERT 2 bolt 0 ENDBLK 0 ENDSEC "
        "0 SECTION 2 ENTITIES ";
    writeFile(path, dxf(start + "0 LWPOLYLINE 62 2 70 1 10 0 20 0 10 4 20 0 10 4 20 4 0 ENDSEC 0 EOF"));
    // The file is a.dwg: a backslash and capitals must still find it. A closed polyline repeats
    // its first point at the end.
    EXPECT_EQ(read(folder.path().string() + "\\A.DWG", true), "2 flat 0 0 4 0 4 4 0 0\n");
    EXPECT_NE(read(runFolder() + "/symbols/hittype_mid.dwg"), "failed") << "a marker that ships";

    // Without expected text only the beginning is compared. For the insert, the block's line from
    // (1, 0) to (2, 0) less the base is (0, 0) to (1, 0), doubled and turned (0, 0) to (0, 2), and
    // moved by 10 it runs from (10, 0) to (10, 2).
    const struct {
        const char *entities, *expected;
    } cases[] = {
        {"0 LINE 8 Red 10 1 20 2 30 3 11 4 21 5 31 6", "1 line 1 2 3 4 5 6\n"},
        {"0 LINE 8 Off 10 1 11 2", ""},
        {"0 LINE 8 Frozen 10 1 11 2", ""},
        {"0 LINE 67 1 10 1 11 2 0 LINE 10 3 11 4", "7 line 3 0 0 4 0 0\n"},  // 67: on a sheet
        {"0 LINE 67 1 10 1 11 2", "7 line 1 0 0 2 0 0\n"},                   // there is nothing else
        {"0 LWPOLYLINE 39 -2 10 0 20 0 10 4 20 0", "7 thick 0 0 -2 4 0 -2\n"},
        {"0 LWPOLYLINE 62 5 70 1 39 2 10 0 20 0 10 4 20 0 10 4 20 4", "5 thick 0 0 0 4 0 0 4 4 0 0 0 0\n"},
        {"0 CIRCLE 210 0 220 0 230 -1 10 9 20 0 40 0", nullptr},
        {"0 3DFACE 70 2 10 0 20 0 11 1 21 0 12 1 22 1 13 1 23 1", "7 face10 0 0 0 1 0 0 1 1 0\n"},
        {"0 SOLID 10 0 20 0 11 1 21 0 12 0 22 1 13 1 23 1", "7 solid 0 0 0 1 0 0 1 1 0 0 1 0\n"},
        // Turned by a quarter, twice as large, in the colour of the insert; a block that inserts itself comes to an end.
        {"0 INSERT 2 BOLT 62 4 10 10 20 0 41 2 42 2 50 90", nullptr},
        {"0 TEXT 1 I 7 Notes 10 5 20 0 40 10", "7 line 6.905 10 0 6.905 0 0\n"},
        {"0 TEXT 1 %%uI 10 5 20 0 40 10", "7 line 6.905 10 0 6.905 0 0\n"},  // in no style, and underlined
        {"0 INSERT 2 Grid 0 ATTRIB 2 AXIS 1 I 10 5 20 0 40 10 0 SEQEND", "in part: 7 line 6.905 10 0 6.905 0 0\n"},
        {"0 SPLINE 71 1 40 0 40 0 40 1 40 1 10 0 20 0 10 8 20 8", "7 line 0 0 0 1 1 0 2 2 0 3 3 0 4 4 0 5 5 0 6 6 0 7 7 0 8 8 0\n"},
    };
    for (const auto& [entities, expected] : cases) {
        writeFile(path, dxf(start + entities + " 0 ENDSEC 0 EOF"));
        const std::string found = read(path);
        // An empty string is not null: those cases demand that nothing at all is drawn.
        if (expected)
            EXPECT_EQ(found, expected) << entities;
        else if (std::string_view(entities).starts_with("0 CIRCLE"))
            EXPECT_TRUE(found.starts_with("7 mirrored 9 0 0 ")) << found;
        else
            EXPECT_TRUE(found.starts_with("4 line 10 0 0 10 2 0\n")) << found;
    }

    writeFile(path, dxf(start + "0 LWPOLYLINE 210 0 220 0 230 -1 10 1 20 0 10 2 20 3 "
                                "0 SOLID 10 0 20 0 11 1 21 0 12 0 22 1 13 1 23 1 0 ENDSEC 0 EOF"));
    // With the normal pointing down, the entity's x axis runs the other way, so flat output has x
    // negated: 1 becomes -1. A solid arrives as a closed outline, its last two corners swapped
    // into walking order.
    EXPECT_EQ(read(path, true), "7 flat -1 0 -2 3\n7 flat 0 0 1 0 1 1 0 1 0 0\n");

    // Half a circle from (0, 0) to (2, 0), below.
    writeFile(path, dxf("0 SECTION 2 ENTITIES 0 LWPOLYLINE 10 0 20 0 42 1 10 2 20 0 0 ENDSEC 0 EOF"));
    // A bulge of 1 is a half circle, counterclockwise when positive, so its lowest point is (1,
    // -1).
    EXPECT_NE(read(path).find(" 1 -1 0 "), std::string::npos);

    const std::string whole = readFile(path);
    // The last four characters are "EOF" and its line end, so every cut loses the end mark. That
    // must fail outright, not count as read in part.
    for (size_t length = 0; length + 4 < whole.size(); length += 7) {
        writeFile(path, whole.substr(0, length));
        EXPECT_EQ(read(path), "failed") << length;
    }
    // The length is given because the text holds zero bytes, at which a plain literal would end.
    writeFile(path, std::string("AC1015\0\0\0\0binary", 16));
    EXPECT_EQ(read(path), "failed");
    EXPECT_EQ(read(folder / "missing.dwg"), "failed");
}

// Some programs write the points on the curve only.
TEST(DrawingReader, DrawsCurvesThroughTheirPoints) {
    const TemporaryFolder folder;
    const std::string path = folder / "a.dxf";
    // Codes 12 and 13 give the directions at both ends, straight up and straight down here.
    // Without them the ends are less certain, hence the wider tolerance. The closed curve needs 8
    // points for the full turn.
    const struct {
        const char* given;
        int points;        // on a circle, 45 degrees from one to the next
        double tolerance;  // of its radius of 1000
    } cases[] = {{"12 0 22 1 13 0 23 -1 ", 5, 3}, {"", 5, 20}, {"70 1 ", 8, 3}};
    for (const auto& [given, points, tolerance] : cases) {
        std::string entity = std::string("0 SPLINE ") + given;
        for (int i = 0; i < points; ++i) {
            const double angle = i * std::numbers::pi / 4;
            entity += "11 " + std::to_string(-1000 * std::cos(angle)) + " 21 " + std::to_string(1000 * std::sin(angle)) + " ";
        }
        writeFile(path, dxf("0 SECTION 2 ENTITIES " + entity + "0 ENDSEC 0 EOF"));
        std::istringstream drawn(read(path));
        std::string colour, line;
        drawn >> colour >> line;
        int count = 0;
        for (double x = 0, y = 0, z = 0; drawn >> x >> y >> z; ++count) EXPECT_NEAR(std::hypot(x, y), 1000, tolerance) << given << x;
        // Joining the points by straight lines would give too few points here, and a failed read
        // gives none.
        EXPECT_GT(count, 2 * points) << given;
    }
}
