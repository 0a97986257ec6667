/*
 * Tests the lumora library through its public interfaces. Each test gets a fresh fixture that
 * opens the shared library, builds a scene with one layer, index, style, window and camera, and
 * shuts it all down afterwards. Tests add geometry and then check it in two ways: a picker counts
 * the lines and triangles inside a volume, and a bitmap view gives back colours. With the starting
 * camera, model point (X, Y) falls on pixel (100 + 10 X, 50 - 10 Y), and nearly all expected
 * numbers follow from that. Camera, style and object states carry over from one step of a test to
 * the next, so steps cannot be reordered freely.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdarg>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "lumora/root.h"
#include "support/folders.h"

namespace {

// Everything but printf is inert and answers with null, zero or its own argument. What the library
// prints piles up in printed, where a test can search it after shutdown.
struct Runtime : IDxCRT {  // the kit only prints with it
    std::string printed;
    void printf(const char* format, ...) override {
        // vsnprintf cuts longer messages to 499 characters, so a test can only look for text that
        // fits.
        char text[500];
        va_list arguments;
        va_start(arguments, format);
        vsnprintf(text, sizeof text, format, arguments);
        va_end(arguments);
        printed += text;
    }
    void* malloc(size_t, int, const char*, int) override { return nullptr; }
    void* realloc(void*, size_t, int, const char*, int) override { return nullptr; }
    void free(void*, int, const char*, int) override {}
    void* mallocSecondary(size_t, int, const char*, int) override { return nullptr; }
    void freeSecondary(void*, int, const char*, int) override {}
    size_t strlen(const char*) override { return 0; }
    char* strncpy(char* to, const char*, size_t) override { return to; }
    const char* strstr(const char*, const char*) override { return nullptr; }
    int snprintf(char*, size_t, const char*, ...) override { return 0; }
    IDxString* createString(const char*, int, const char*, int) override { return nullptr; }
    IDxString* createEmptyString() override { return nullptr; }
    IDxAutoVector* createAutoVector(IDxAutoVectorCB*, int) override { return nullptr; }
    void destroyObject(void*) override {}
    void qsort(void*, size_t, size_t, int (*)(const void*, const void*)) override {}
    void printfLevel(int, const char*, ...) override {}
    void breakpoint(const char*, int) override {}
    void readCounter(int64_t*) override {}
    double counterSeconds(int64_t, int64_t) override { return 0; }
    IDxOutputStream* createOutputStream() override { return nullptr; }
    IDxRuntimeMemInspector* createMemInspector() override { return nullptr; }
    void destroyMemInspector(IDxRuntimeMemInspector*) override {}
    IDxHiFreqTimer* createHiFreqTimer() override { return nullptr; }
    void setOutputCallback(void (*)(int, const char*)) override {}
};

// Stands in for the table store that initializeLumora asks for: each call answers 0 or null and
// keeps nothing.
struct Tables : IDxTabraDb {
    int alignfield(int, int, int) override { return 0; }
    void* createtable(const void*, const void*, const char*, int) override { return nullptr; }
    int cleartable(void*) override { return 0; }
    int droptable(void*) override { return 0; }
    void* createindex(void*, const void*, const int*, const char*, int) override { return nullptr; }
    int dropindex(void*) override { return 0; }
    int insert(void*, const void*) override { return 0; }
    int select(void*, void*) override { return 0; }
    int update(void*, const void*) override { return 0; }
    int delete_(void*, const void*) override { return 0; }
    void* opencursor_all(void*, const char*, int) override { return nullptr; }
    void* opencursor(void*, const void*, const void*, const char*, int) override { return nullptr; }
    int fetch(void*, void*) override { return 0; }
    int updatecurrent(void*, const void*) override { return 0; }
    int deletecurrent(void*) override { return 0; }
    int closecursor(void*) override { return 0; }
};

// Gets one interface of an object by its kind number. The same number must come back from
// Version() before the cast is made, because static_cast itself checks nothing; Interface and kind
// therefore have to be changed together. A null object, an interface that is not there or another
// version all give null.
template <class Interface>
Interface* ask(IDxObject* object, int kind) {
    IDxInterface* found = object ? object->GetInterface(kind) : nullptr;
    return found && found->Version() == kind ? static_cast<Interface*>(found) : nullptr;
}

// A window of 200 x 100 pixels that looks down on the model: a metre is 10 pixels, (0, 0) lies in the middle. Loaded as the program does.
class Lumora : public testing::Test {
protected:
    // The template argument is the function type, such as initializeLumora_t; dlsym knows nothing
    // of types, so name and type must be matched by hand at each call.
    template <class Function>
    Function* find(const char* name) {
        return reinterpret_cast<Function*>(dlsym(library, name));
    }

    // Creates things in the order in which later calls need their handles: context, layer, index,
    // scene, device, view, then the window that ties them together. The fixture's runtime and
    // tables are members, so they exist before this body runs and outlive the shutdown in the
    // destructor.
    Lumora() {
        // RTLD_NOW resolves the symbols at once, so an unresolved function makes dlopen fail here
        // with a readable message instead of ending a test halfway.
        library = dlopen((runFolder() + "/bin/liblumora-200.so").c_str(), RTLD_NOW);
        if (!library) throw std::runtime_error(dlerror());
        root = find<initializeLumora_t>("initializeLumora")(&runtime, &tables);
        // The text and number after each handle say where the thing was created; the library
        // repeats them when it reports leftovers, as in "window 1, created at test(9)". Changing
        // the 9 of CreateWindow breaks that test.
        root->CreateContext(&contextHandle, "test", 1);
        context = root->GetContext(contextHandle);
        context->CreateLayer(4, &layer, "test", 2);
        objects = ask<IDxLayerInterfaceBramixObjects>(context->GetLayer(layer), 4);
        objects->CreateIndex(&index);
        objects->CreateStyle(&style, "test", 3);
        objects->CreateStateSet(&states);
        context->CreateScene(1, &scene, "test", 4);
        context->AttachLayer(scene, layer);
        context->CreateSceneContext(scene, &sceneContext, "test", 5);
        shown = ask<IDxSceneInterfacePresentation>(context->GetSceneContext(scene, sceneContext), 1);
        shown->SetAmbient({255, 255, 255, 255});  // full light: plain colours
        context->CreateDevice(1, &device, "test", 6);
        context->CreateRenderer(device, &renderer, "test", 7);
        context->CreateView(3, &view, "test", 8);
        ask<IDxViewInterfaceBitmapWin32>(context->GetView(view), 6)->SetSize(200, 100);
        context->CreateWindow(&window, "test", 9);
        IDxWindow* w = context->GetWindow(window);
        w->SetView(view);
        w->SetScene(scene);
        w->SetSceneContext(sceneContext);
        w->SetDevice(device, renderer);
        camera = ask<IDxWindowInterfaceCamera>(w, 3);
        camera->SetPosition(0, {0, 0, 100});
        camera->SetDirection(0, {0, 0, -1});
        camera->SetUp(0, {0, 1, 0});
        camera->SetProjection(0, 2);
        // Metres per pixel: 0.1 makes the 200 x 100 pixels show 20 x 10 metres.
        camera->SetScale(0, 0.1);
    }
    // The library must be shut down while its code is still loaded, so dlclose comes last. A test
    // that shuts down by itself sets root to null first, so that the same root is not passed
    // twice.
    ~Lumora() override {
        find<shutdownLumora_t>("shutdownLumora")(root);
        dlclose(library);
    }

    // Sets the colours for state 0, the normal one; tests add others under state 100. Lines are
    // fully transparent by default, so edges show only where a test gives them a colour.
    int material(DxColour_s faces, DxColour_s lines = {0, 0, 0, 0}) {
        int m;
        objects->CreateMaterial(&m, "test", 10);
        objects->SetColourA(style, m, 0, faces);
        objects->SetColourB(style, m, 0, lines);
        return m;
    }

    // Adds an axis-parallel box and returns its handle. Expects x0 < x1, y0 < y1 and z0 < z1,
    // otherwise the faces wind the wrong way. Each box has 12 edges and 6 quads that become 12
    // triangles, which is where the "12/12" of a fully picked box comes from.
    int box(double x0, double y0, double z0, double x1, double y1, double z1, int m) {
        // Corners 0 to 3 go round the bottom, 4 to 7 round the top in the same order, so corner i
        // + 4 lies above corner i.
        const float points[] = {float(x0), float(y0), float(z0), float(x1), float(y0), float(z0), float(x1), float(y1),
                                float(z0), float(x0), float(y1), float(z0), float(x0), float(y0), float(z1), float(x1),
                                float(y0), float(z1), float(x1), float(y1), float(z1), float(x0), float(y1), float(z1)};
        // Each four indices are one face, anticlockwise seen from outside. A quad is a fan from
        // its first index: the top 4, 5, 6, 7 gives 4-5-6 and 4-6-7, cut along the diagonal from 4
        // to 6. The pick counts depend on where these diagonals run.
        const int faces[] = {0, 3, 2, 1, 4, 5, 6, 7, 0, 1, 5, 4, 1, 2, 6, 5, 2, 3, 7, 6, 3, 0, 4, 7}, counts[] = {4, 4, 4, 4, 4, 4};
        // Pairs of corners: four edges round the bottom, four round the top, four upright.
        const int edges[] = {0, 1, 1, 2, 2, 3, 3, 0, 4, 5, 5, 6, 6, 7, 7, 4, 0, 4, 1, 5, 2, 6, 3, 7};
        DxMesh_s mesh;
        mesh.points = points;
        mesh.fans = faces;
        mesh.fanCounts = counts;
        mesh.lines = edges;
        int object;
        objects->CreateObject(&object);
        objects->SetObjectMaterial(object, m);
        EXPECT_EQ(objects->CreateCompiledObject(object, mesh), 0);
        objects->AttachObject(index, object);
        return object;
    }

    // Travels through the picker's user pointer, since the callbacks capture nothing. A deletes of
    // 0 means that no object is to be deleted.
    struct Picked {
        Lumora* test;
        std::string text;
        int deletes = 0;
    };
    // What a square tube of half a pixel around a pixel touches: "object:lines/triangles", + when wholly inside.
    std::string pick(double x, double y, double half = 0.5, int deletes = 0) {
        int pickDevice, picker;
        context->CreateDevice(3, &pickDevice, "test", 11);
        context->CreateRenderer(pickDevice, &picker, "test", 12);
        auto* p = ask<IDxRenderingInterfacePicker>(context->GetRenderer(pickDevice, picker), 5);
        // Static so that callbacks without captures can reach them. They hold the counts of the
        // object being visited, which relies on its box being reported before its parts and the
        // object itself after them.
        static int lines, triangles;
        Picked picked{this, "", deletes};
        p->SetUserData(&picked);
        // The assignment chain both clears the counters for the next object and yields the 0 to
        // return.
        p->SetBoxCallback([](const DxHit_s&, void*, const double*, int, const double*) { return lines = triangles = 0; });
        p->SetSegmentCallback([](const DxHit_s&, void*, const double*, const double*, int) {
            ++lines;
            return 0;
        });
        p->SetTriangleCallback([](const DxHit_s& hit, void* user, const double[3][3], const int*) {
            auto& all = *static_cast<Picked*>(user);
            // Deletes the object from inside its own visit, to show that a running pick still
            // finishes with it.
            if (all.deletes == hit.object) all.test->objects->DeleteObject(hit.object);
            ++triangles;
            return 0;
        });
        p->SetObjectCallback([](const DxHit_s& hit, void* user) {
            static_cast<Picked*>(user)->text +=
                std::to_string(hit.object) + ":" + std::to_string(lines) + "/" + std::to_string(triangles) + (hit.flag ? "+ " : " ");
            return 0;
        });
        DxPlane_s planes[32];
        int count = 0;
        // Goes round the four corners of the square, each entry giving the two ends of one side.
        // The direction matters: reversed, the normals would point outwards and the volume would
        // be empty.
        for (const auto& [ax, ay, bx, by] : {std::array{-1, -1, 1, -1}, {1, -1, 1, 1}, {1, 1, -1, 1}, {-1, 1, -1, -1}}) {
            DxPoint_s a, b, alongA, alongB;  // the rays at two corners span a side of the volume
            camera->ScreenToWorld(0, x + ax * half, y + ay * half, &a, &alongA);
            camera->ScreenToWorld(0, x + bx * half, y + by * half, &b, &alongB);
            // In perspective the corner rays can share their starting point, so b - a would be
            // zero and the second direction is used instead. In parallel projection the directions
            // are equal and the starting points differ. Either way the two vectors span the side.
            const DxPoint_s n = geometry::Normalised(geometry::Cross(alongA, a == b ? alongB : b - a));
            // The positive side is inside. For the top side seen from above, (0, 0, -1) x (1, 0,
            // 0) gives (0, -1, 0), which points down into the square; the last number makes the
            // plane pass through a.
            planes[count++] = {n.x, n.y, n.z, -geometry::Dot(n, a)};
        }
        EXPECT_EQ(context->DrawScene(scene, sceneContext, pickDevice, picker, count, planes), 0);
        context->DeleteDevice(pickDevice);
        return picked.text;
    }

    // Renders anew on each call, so a change made just before is in the picture.
    DxColour_s pixel(int x, int y) {
        auto* bitmap = ask<IDxViewInterfaceBitmapWin32>(context->GetView(view), 6);
        // The odd start value equals none of the expected colours, so a GetPixel that wrote
        // nothing would be noticed. GetPixel fills three channels; alpha stays 255 to compare
        // equal with the opaque constants.
        DxColour_s c{1, 2, 3, 255};
        EXPECT_EQ(bitmap->Render(), 0);
        bitmap->GetPixel(x, y, &c.red, &c.green, &c.blue);
        return c;
    }

    Runtime runtime;
    Tables tables;
    void* library;
    IDxRoot* root;
    int contextHandle, layer, index, style, states, scene, sceneContext, device, renderer, view, window;
    IDxContext* context;
    IDxLayerInterfaceBramixObjects* objects;
    IDxSceneInterfacePresentation* shown;
    IDxWindowInterfaceCamera* camera;
};

constexpr DxColour_s red{255, 0, 0, 255}, green{0, 255, 0, 255}, blue{0, 0, 255, 255}, black{0, 0, 0, 255}, unseen{0, 0, 0, 0};

}  // namespace

// googletest finds this by the namespace of its argument, so it has to stand outside the unnamed
// namespace. The casts keep the channels from being printed as characters. Alpha is left out:
// colours that differ in it alone print alike.
void PrintTo(const DxColour_s& c, std::ostream* out) { *out << int(c.red) << "," << int(c.green) << "," << int(c.blue); }

// Sends pixels into the model and back in both projections, then checks what the camera refuses
// and how often it reports a change.
TEST_F(Lumora, ScreenAndModelFitInBothProjections) {
    EXPECT_STREQ(find<getLumoraVersion_t>("getLumoraVersion")(), "lumora-200 ABI Version 2");
    for (const int projection : {1, 2}) {
        camera->SetProjection(0, projection);
        // The position is -10 times the direction, so the camera looks straight at the origin,
        // which is projected further down. The zero up vector leaves it to the camera to choose,
        // and z must then point up on the screen.
        camera->SetPosition(0, {10, -20, 30});
        camera->SetDirection(0, {-1, 2, -3});
        camera->SetUp(0, {0, 0, 0});
        for (const auto& [x, y] : {std::pair{0.0, 0.0}, {200.0, 0.0}, {0.0, 100.0}, {137.0, 21.0}}) {
            DxPoint_s on, along;
            ASSERT_EQ(camera->ScreenToWorld(0, x, y, &on, &along), 0);
            double backX, backY, depth;
            // Any point of the ray must fall on the pixel it came from; 17 m along it is clear of
            // the starting point, which in perspective has no depth to divide by.
            ASSERT_EQ(camera->WorldToScreen(0, on + along * 17, &backX, &backY, &depth), 0);
            EXPECT_NEAR(backX, x, 1e-6);
            EXPECT_NEAR(backY, y, 1e-6);
            EXPECT_GT(depth, 0);
        }
        double x, y, above, depth;
        camera->WorldToScreen(0, {0, 0, 0}, &x, &y, &depth);
        camera->WorldToScreen(0, {0, 0, 1}, &x, &above, &depth);
        EXPECT_LT(above, y) << "z points up";
    }
    EXPECT_EQ(camera->SetDirection(0, {0, 0, 0}), 10);
    EXPECT_EQ(camera->SetPosition(0, {NAN, 0, 0}), 10);

    static int told;
    // Set apart from the declaration, because a static is initialised once while the test may be
    // repeated in one process.
    told = 0;
    static IDxWindowInterfaceCamera* changing;
    changing = camera;
    camera->SetCallback(0, [](int, int) {
        // Removes itself while it is being called. The second SetScale must then stay silent,
        // hence one call in all.
        changing->SetCallback(0, nullptr);  // as callers do while they change the camera themselves
        return ++told;
    });
    camera->SetScale(0, 0.2);
    camera->SetScale(0, 0.1);
    EXPECT_EQ(told, 1);
}

// Near and far lie above each other at the left, other at the right, so one pixel can meet two
// boxes while the middle meets none.
TEST_F(Lumora, PicksWhatIsShown) {
    const int m = material(red);
    const int near = box(-5, -1, 0, -3, 1, 2, m), far = box(-5, -1, -10, -3, 1, -8, m), other = box(3, -1, 0, 5, 1, 2, m);
    const std::string both = std::to_string(near) + ":0/4 " + std::to_string(far) + ":0/4 ";
    // Pixel 60 is x = -4, y = 0, the centre of both boxes, where the diagonals cross the tube. So
    // both triangles of the top and both of the bottom are touched: 4, and no edge.
    EXPECT_EQ(pick(60, 50), both) << "top and bottom of both, cut along the diagonals";
    // Pixel (50, 45) is x = -5, y = 0.5, on the left wall: the upper and lower edge make 2 lines;
    // one triangle each of top and bottom plus the two of the wall make 4.
    EXPECT_EQ(pick(50, 45), std::to_string(near) + ":2/4 " + std::to_string(far) + ":2/4 ") << "at a side";
    EXPECT_EQ(pick(100, 50), "");
    EXPECT_EQ(pick(140, 50, 15), std::to_string(other) + ":12/12+ ") << "wholly inside";
    // Only the length is compared, so the order of the three objects does not matter, but their
    // handles must have equally many digits.
    EXPECT_EQ(pick(100, 50, 99).size(), 3 * (std::to_string(near) + ":12/12+ ").size());

    const DxPlane_s above{0, 0, 1, 1};  // z >= -1
    shown->SetClipPlanes({&above, 1});
    EXPECT_EQ(pick(60, 50), std::to_string(near) + ":0/4 ");
    // Seven planes are refused with 1; the empty list after it takes away the plane that was set
    // before.
    const std::vector<DxPlane_s> tooMany(7, above);
    EXPECT_EQ(shown->SetClipPlanes(tooMany), 1);
    shown->SetClipPlanes({});

    camera->SetProjection(0, 1);
    // The angle spans the width: from 100 m above, half of it reaches 100 * 0.1 = 10 m, which is
    // 100 pixels. At height 0 the scale is thus the same as in parallel projection.
    camera->SetFieldOfView(0, 2 * std::atan(0.1) * 180 / std::acos(-1));  // 0.1 m a pixel at the height of 0
    // The far box lies 108 to 110 m away, so pixel 60 meets it at x = -4.32 to -4.4, off the
    // diagonals through -4: one triangle on top and one below. The near one is still hit close
    // enough to its centre for 4.
    const std::string inPerspective = std::to_string(near) + ":0/4 " + std::to_string(far) + ":0/2 ";
    EXPECT_EQ(pick(60, 50), inPerspective) << "beside the diagonals of the far one";

    shown->SetVisibility(layer, index, false);
    EXPECT_EQ(pick(60, 50), "");
    shown->SetVisibility(layer, index, true);
    EXPECT_EQ(pick(60, 50, 0.5, near), inPerspective) << "deleted while it is picked: picked to the end";
    EXPECT_EQ(pick(60, 50), std::to_string(far) + ":0/2 ");

    DxPoint_s low, high;
    ASSERT_EQ(ask<IDxIndexInterfaceOctree>(context->GetIndex(index), 1)->GetBox(&low, &high), 0);
    // The near box is gone by now: the low corner comes from the far box and the high corner from
    // the other one.
    EXPECT_EQ(low, (DxPoint_s{-5, -1, -10}));
    EXPECT_EQ(high, (DxPoint_s{5, 1, 2}));
}

// Checks the search among 1,600 boxes, again after half of them are deleted, and with coordinates
// too large for floats.
TEST_F(Lumora, PicksAmongManyAndFarAway) {
    const int m = material(red);
    std::vector<int> all;
    for (int x = 0; x < 40; ++x)
        for (int y = 0; y < 40; ++y) all.push_back(box(x, y, 0, x + 0.5, y + 0.5, 0.5, m));
    camera->SetPosition(0, {20.25, 30.25, 100});
    // The camera stands over the centre of the box at x = 20, y = 30. Boxes were added column by
    // column, so its place in the list is 20 * 40 + 30 = 830.
    EXPECT_EQ(pick(100, 50), std::to_string(all[20 * 40 + 30]) + ":0/4 ");
    // Deletes the even places. 830 goes and 831 stays, which lies one metre up, hence 10 pixels
    // higher at row 40.
    for (size_t i = 0; i < all.size(); i += 2) objects->DeleteObject(all[i]);
    EXPECT_EQ(pick(100, 50), "");
    EXPECT_EQ(pick(100, 40), std::to_string(all[20 * 40 + 31]) + ":0/4 ");

    // 10,000 km from the origin; the mesh says where it lies.
    const float points[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    const int corners[] = {0, 1, 2};
    DxMesh_s mesh;
    mesh.points = points;
    mesh.triangles = corners;
    // Near 1e7 neighbouring floats are a whole metre apart, so corners stored there directly would
    // lose all detail. The points stay small and the origin carries the distance.
    mesh.origin = {1e7, 0, 0};
    int object;
    objects->CreateObject(&object);
    objects->CreateCompiledObject(object, mesh);
    objects->AttachObject(index, object);
    camera->SetPosition(0, {1e7 + 0.3, 0.3, 100});
    // A pixel is now a millimetre, so a small error in the position would move the triangle off
    // the picked point at (0.3, 0.3).
    camera->SetScale(0, 0.001);
    EXPECT_EQ(pick(100, 50), std::to_string(object) + ":0/1 ");
    // There are just three points, so corner 7 does not exist and the mesh must be refused with
    // 10.
    const int broken[] = {0, 1, 7};
    mesh.triangles = broken;
    EXPECT_EQ(objects->CreateCompiledObject(object, mesh), 10);
}

// Red box left, green box with blue edges right, and a wide blue one below that shows through the
// gap between them. The steps build on each other: later ones rely on the left box being deleted
// and the clip plane still being set.
TEST_F(Lumora, DrawsPictures) {
    const int m = material(red), n = material(green, blue);
    const int left = box(-6, -2, 0, -2, 2, 2, m);
    box(2, -2, 0, 6, 2, 2, n);
    box(-6, -2, -10, 6, 2, -8, material(blue));  // behind both
    const unsigned char ground[] = {0, 0, 0, 255};
    auto* settings = ask<IDxRenderingInterfaceOpenGLSettings>(context->GetRenderer(device, renderer), 8);
    settings->SetBackground(1, 1, ground);
    EXPECT_EQ(pixel(60, 50), red);
    EXPECT_EQ(pixel(140, 50), green);
    EXPECT_EQ(pixel(100, 50), blue);
    EXPECT_EQ(pixel(100, 80), black);
    EXPECT_EQ(pixel(140, 30), blue) << "an edge";

    // Selecting changes the state of an object, in this view only.
    objects->SetColourA(style, m, 100, green);
    objects->SetObjectStates(states, 1, &left, 100);
    EXPECT_EQ(pixel(60, 50), green);
    objects->SetObjectStates(states, 1, &left, 0);
    // Looking down, the ray passes two faces of half-transparent red. Each lets about half
    // through, so blue keeps 255 * 0.498 * 0.498 = 63 and red reaches 192.
    objects->SetColourA(style, m, 0, {255, 0, 0, 128});
    const DxColour_s mixed = pixel(60, 50);
    EXPECT_NEAR(mixed.red, 192, 2) << "blue shows through top and bottom";
    EXPECT_NEAR(mixed.blue, 63, 2);
    objects->SetColourA(style, m, 0, unseen);
    EXPECT_EQ(pixel(60, 50), blue);
    EXPECT_NE(pick(60, 50), "") << "not drawn but still there";
    objects->DeleteObject(left);

    const DxPlane_s above{0, 0, 1, 1};
    // Cuts away the blue box, which lies between z = -10 and -8, so the background shows in the
    // gap.
    shown->SetClipPlanes({&above, 1});
    EXPECT_EQ(pixel(100, 50), black);
    EXPECT_EQ(pixel(140, 50), green);
    settings->SetSmoothLines(true);
    EXPECT_EQ(pixel(140, 50), green);
    settings->SetSwitch('A', true);
    EXPECT_EQ(pixel(140, 50), green) << "the frame of a selected view changes nothing inside";
    settings->SetSwitch('A', false);

    // Two rows of one colour each: the first is the top. Row 2 is still about 249 red and row 97
    // about 249 blue, so 240 leaves some room.
    const unsigned char fromRedToBlue[] = {255, 0, 0, 255, 0, 0, 255, 255};
    settings->SetBackground(1, 2, fromRedToBlue);
    EXPECT_GT(pixel(5, 2).red, 240);
    EXPECT_GT(pixel(5, 97).blue, 240);

    // A presenter hears of the next change, once.
    struct Screen : IDxPresenter {
        int heard = 0;
        void OnDirty(int, int, const DxRectangle_s&) override { ++heard; }
    } screen;
    find<attachLumoraPresenter_t>("attachLumoraPresenter")(root, &screen);
    std::vector<unsigned char> rgb(400 * 200 * 3);
    ASSERT_EQ(find<renderLumoraView_t>("renderLumoraView")(root, contextHandle, view, 400, 200, rgb.data()), 0);
    // Pixel (280, 60) of the doubled picture is (140, 30) of the small one, the blue edge; + 2
    // picks its blue channel. The gradient alone would give about 77 there and the green face
    // none, so more than 100 means that the line was drawn. Smooth lines are still on, so it need
    // not be full blue.
    EXPECT_GT(rgb[(60 * 400 + 280) * 3 + 2], 100) << "twice as large it shows the same";
    camera->SetScale(0, 0.2);
    camera->SetScale(0, 0.3);
    // Counts from the attaching onwards: neither attaching nor rendering may report a change, and
    // the second SetScale comes before a new picture and adds nothing.
    EXPECT_EQ(screen.heard, 1);
}

// Tries the three other kinds of layer in one scene, each with its own way to describe geometry.
TEST_F(Lumora, PlacesSymbolsLibraryObjectsAndBars) {
    int symbols, library, bars, symbol, instance, symbolMaterial;
    context->CreateLayer(3, &symbols, "test", 20);
    context->CreateLayer(2, &library, "test", 21);
    context->CreateLayer(5, &bars, "test", 22);
    for (const int l : {symbols, library, bars}) context->AttachLayer(scene, l);
    auto* s = ask<IDxLayerInterfaceSymbolLibrary>(context->GetLayer(symbols), 3);
    s->CreateMaterial(&symbolMaterial, "test", 23);
    s->SetColour(symbolMaterial, red);
    s->CreateSymbol(&symbol);
    s->SetSymbolMaterial(symbol, symbolMaterial);
    const double square[] = {-8, -8, 8, -8, 8, 8, -8, -8, 8, 8, -8, 8};  // pixels
    s->AddTriangles(symbol, 2, square);
    s->CreateInstance(symbol, &instance);
    s->SetInstancePosition(instance, {-5, 0, 0});
    for (const double scale : {0.1, 0.05}) {  // as large at any zoom
        camera->SetScale(0, scale);
        // The instance at x = -5 falls on column 50 and then on column 0. In both cases 6 pixels
        // to the right is inside the 8 of the square and 10 is outside.
        const int x = 100 - int(5 / scale);
        EXPECT_EQ(pixel(x + 6, 45), red);
        EXPECT_EQ(pixel(x + 10, 45), black);
        // Six pixels across and three down lies off the square's diagonal, so one of its two
        // triangles is touched.
        EXPECT_EQ(pick(x + 6, 53), std::to_string(instance) + ":0/1 ");
        EXPECT_EQ(pick(x + 10, 53), "");
    }
    camera->SetScale(0, 0.1);

    auto* l = ask<IDxLayerInterfaceObjectLibrary>(context->GetLayer(library), 2);
    int object, material, style2, turned;
    l->CreateObject(&object);
    const float stick[] = {0, 0, 0, 4, 0, 0, 4, 1, 0};
    l->SetTriangles(object, 1, stick);
    l->CreateStyle(&style2, "test", 24);
    l->CreateMaterial(&material, "test", 25);
    l->SetColourA(style2, material, 0, green);
    l->SetObjectMaterial(object, material);
    l->CreateInstance(object, &turned);
    const float z[] = {0, 0, 1};
    // A quarter turn takes (x, y) to (-y, x), and the shift adds 5: the corners become (5, 0), (5,
    // 4) and (4, 4). Pixel (148, 15) is about (4.8, 3.5), inside. Pixel (185, 48) is about (8.5,
    // 0.2), which the stick would cover if it were not turned.
    l->SetInstanceRotation(turned, z, 90);
    l->SetInstancePosition(turned, {5, 0, 0});
    EXPECT_EQ(pixel(148, 15), green) << "upwards now";
    EXPECT_EQ(pixel(185, 48), black);

    // A bar with one round bend: the corner itself stays free.
    auto* b = ask<IDxLayerInterfaceBramixRebar>(context->GetLayer(bars), 5);
    const DxPoint_s way[] = {{-4, -4, 0}, {4, -4, 0}, {4, 0, 0}};
    // A radius for each point of the way, so only the middle one is rounded. The arc passes 2 m
    // from (2, -2), while the sharp corner at (4, -4) is 2.83 m from there, beyond the bar's 0.2.
    const double bends[] = {0, 2, 0};
    int bar;
    ASSERT_EQ(b->CreateBar(&bar, 7, 0.2, 3, way, bends), 0);
    EXPECT_NE(pick(100, 90).find(std::to_string(bar) + ":"), std::string::npos);
    EXPECT_EQ(pick(140, 90), "");
    // One point makes no bar and is refused with 10.
    EXPECT_EQ(b->CreateBar(&bar, 7, 0.2, 1, way, bends), 10);

    DxPoint_s low, high;
    // The tree of this layer is asked for by the negative of the layer's handle. Its box reaches
    // to 4 + 0.2, so the 0.2 given to CreateBar counts from the axis.
    EXPECT_EQ(ask<IDxIndexInterfaceOctree>(context->GetIndex(-bars), 1)->GetBox(&low, &high), 0);
    EXPECT_NEAR(high.x, 4.2, 0.001);
}

// Drives the camera through mouse events, with a view of another kind in the window. The camera
// keeps what each drag did, so every expected position depends on the drags before it.
TEST_F(Lumora, NavigatesWithTheMouse) {
    box(-1, -1, -1, 1, 1, 1, material(red));
    int interactorHandle, screen;
    context->CreateInteractor(1, &interactorHandle, "test", 30);
    context->CreateView(1, &screen, "test", 31);
    IDxWindow* w = context->GetWindow(window);
    w->SetView(screen);
    w->SetInteractor(interactorHandle);
    auto* mouse = ask<IDxViewEventHandler>(context->GetView(screen), 3);
    auto* interactor = ask<IDxInteractorParameterInterface>(context->GetInteractor(interactorHandle), 2);
    mouse->OnSize(200, 100);
    // Plays one whole drag from (50, 50) in the given mode, puts mode 1 back, and returns where
    // the origin of the model now lies on the screen.
    const auto dragged = [&](int mode, int x, int y) {
        mouse->OnMouseMove(50, 50, 1);
        mouse->OnButtonDown(1);
        interactor->SetMode(mode);
        mouse->OnMouseMove(50 + x, 50 + y, 2);
        mouse->OnTimer();
        mouse->OnButtonUp(1);
        interactor->SetMode(1);
        double px, py, depth;
        camera->WorldToScreen(0, {0, 0, 0}, &px, &py, &depth);
        return std::pair{std::lround(px), std::lround(py)};
    };
    EXPECT_EQ(dragged(1, 20, 10), (std::pair{100l, 50l}));
    EXPECT_EQ(dragged(2, 20, 10), (std::pair{120l, 60l})) << "the model follows the pointer";
    // Undoes the previous drag, so the origin is back in the middle before it becomes the centre
    // of rotation.
    dragged(2, -20, -10);
    interactor->SetCentre({0, 0, 0});
    EXPECT_EQ(dragged(4, 33, -15), (std::pair{100l, 50l})) << "the centre stays where it is";
    DxPoint_s direction;
    camera->GetDirection(0, &direction);
    // The camera looked straight down, at exactly -1, so any tilt makes z larger.
    EXPECT_GT(direction.z, -1);
    double before, after;
    camera->GetScale(0, &before);
    dragged(5, 0, -30);
    camera->GetScale(0, &after);
    EXPECT_LT(after, before) << "upwards is nearer";

    int under, x, y, width, height;
    ASSERT_EQ(interactor->GetPointer(&under, &x, &y, &width, &height), 0);
    // The last drag went 30 pixels up from (50, 50), which leaves the pointer at (50, 20).
    EXPECT_EQ((std::vector{under, x, y, width, height}), (std::vector{window, 50, 20, 200, 100}));
    mouse->OnMouseMove(0, 0, 3);
    EXPECT_EQ(interactor->GetPointer(&under, &x, &y, &width, &height), 1);
}

// Layer and scene are deleted and must not be reported; the window is left over and must be. It
// also has to let go of its scene, whose handle then reads 0.
TEST_F(Lumora, ReportsWhatWasNotDeleted) {
    EXPECT_EQ(context->DeleteLayer(layer), 0);
    EXPECT_EQ(context->DeleteScene(scene), 0);
    EXPECT_EQ(context->GetWindow(window)->GetScene(&scene), 0);
    EXPECT_EQ(scene, 0);
    find<shutdownLumora_t>("shutdownLumora")(root);
    EXPECT_NE(runtime.printed.find("Not deleted: window 1, created at test(9)\n"), std::string::npos);
    EXPECT_EQ(runtime.printed.find("layer"), std::string::npos);
    root = nullptr;
}

namespace {

// A square bar between two points, with its edges; returns its triangles too.
struct Bar_s {
    std::vector<std::array<DxPoint_s, 3>> triangles;
    int object;
};

// The bar has a side of twice half and consists of 16 triangles: two for each long side and four
// at each end. Only the four long edges are added as lines. Parts come first, then Compile, then
// the index. A stick above 0 also adds a tube along the axis.
Bar_s addBar(IDxLayerInterfaceBramixObjects* objects, int index, int material, DxPoint_s a, DxPoint_s b, double half, double stick = 0) {
    using namespace geometry;
    // The slight tilt of 0.001 keeps the cross product from vanishing for upright bars: (0, 0, 1)
    // x (0.001, 0, 1) gives (0, 0.001, 0), which normalises to (0, 1, 0). The two ends must
    // differ.
    const DxPoint_s u = Normalised(Cross(b - a, {0.001, 0, 1})) * half, v = Normalised(Cross(b - a, u)) * half;
    const DxPoint_s ring[] = {u + v, u - v, -u - v, v - u};
    Bar_s bar;
    objects->CreateObject(&bar.object);
    objects->SetObjectMaterial(bar.object, material);
    for (int i = 0; i < 4; ++i) {
        const DxPoint_s p = ring[i], q = ring[(i + 1) % 4];
        bar.triangles.insert(bar.triangles.end(), {{a + p, a + q, b + q}, {a + p, b + q, b + p}, {a, a + p, a + q}, {b, b + p, b + q}});
        objects->AddEdge(bar.object, a + p, b + p, p, p);
    }
    for (const auto& triangle : bar.triangles) objects->AddTriangle(bar.object, triangle.data(), nullptr);
    const DxPoint_s axis[] = {a, b};
    if (stick > 0) objects->AddTubes(bar.object, 2, axis, stick);
    objects->Compile(bar.object);
    objects->AttachObject(index, bar.object);
    return bar;
}

std::vector<Bar_s> addHeap(IDxLayerInterfaceBramixObjects* objects, int index, int material, int count) {
    // A fixed seed gives the same heap on each run, so a failure can be repeated. The braces below
    // fix the order in which x, y and z are drawn.
    std::mt19937 random(7);
    const auto point = [&](double size) {
        std::uniform_real_distribution<double> part(-size, size);
        return DxPoint_s{part(random), part(random), part(random)};
    };
    std::vector<Bar_s> bars;
    while (count-- > 0) {
        const DxPoint_s a = point(8);
        bars.push_back(addBar(objects, index, material, a, a + point(3), 0.2));
    }
    return bars;
}

// How far along the ray it meets the triangle; infinite when it does not.
double distanceTo(const std::array<DxPoint_s, 3>& t, DxPoint_s on, DxPoint_s along) {
    using namespace geometry;
    // The normal comes from the corners themselves, so the side tests below work for either
    // winding. Its length cancels out in the division. A triangle behind the start gives a
    // negative distance, not infinity.
    const DxPoint_s normal = Cross(t[1] - t[0], t[2] - t[0]);
    const double distance = Dot(t[0] - on, normal) / Dot(along, normal);
    for (int i = 0; i < 3; ++i)
        if (!(Dot(Cross(t[(i + 1) % 3] - t[i], on + along * distance - t[i]), normal) >= 0)) return INFINITY;
    return distance;
}

}  // namespace

// Compares the picker with a plain search through all triangles, for 100 random rays through a
// heap from which a quarter has been deleted again.
TEST_F(Lumora, TheNearestPickedFaceIsTheOneThatBruteForceFinds) {
    std::vector<Bar_s> bars = addHeap(objects, index, material(red), 400);
    for (int i = 0; i < 100; ++i) {
        objects->DeleteObject(bars.back().object);
        bars.pop_back();
    }
    int pickDevice, picker;
    context->CreateDevice(3, &pickDevice, "test", 40);
    context->CreateRenderer(pickDevice, &picker, "test", 41);
    struct Ray_s {
        DxPoint_s on, along;
        std::pair<double, int> nearest{INFINITY, 0};
    } ray;
    auto* hits = ask<IDxRenderingInterfacePicker>(context->GetRenderer(pickDevice, picker), 5);
    hits->SetUserData(&ray);
    hits->SetTriangleCallback([](const DxHit_s& hit, void* user, const double p[3][3], const int*) {
        Ray_s& r = *static_cast<Ray_s*>(user);
        const auto corner = [&](int i) { return DxPoint_s{p[i][0], p[i][1], p[i][2]}; };
        // The tube also touches triangles that the ray itself misses; those come out infinite.
        // Pairs compare by distance first and then by handle, so the starting {INFINITY, 0} wins
        // over infinite ones and the handle stays 0 when nothing is met.
        r.nearest = std::min(r.nearest, {distanceTo({corner(0), corner(1), corner(2)}, r.on, r.along), hit.object});
        return 0;
    });
    std::mt19937 random(3);
    std::normal_distribution<double> part;
    int met = 0;
    for (int i = 0; i < 100; ++i) {
        using namespace geometry;
        const DxPoint_s along = Normalised({part(random), part(random), part(random)});
        // Starts 50 m back from a point near the middle of the heap, so that the bars lie ahead of
        // it. The assignment also resets nearest for the new ray.
        ray = {DxPoint_s{part(random), part(random), part(random)} * 4 - along * 50, along};
        const DxPoint_s u = Normalised(Cross(along, {0, 0, 1})), v = Cross(along, u);
        DxPlane_s planes[32];
        int count = 0;
        // Four planes make a tube 2 mm wide around the ray. For a point on the ray, each gives
        // 0.001, which is positive and so inside.
        for (const DxPoint_s& n : {u, -u, v, -v}) planes[count++] = {n.x, n.y, n.z, 0.001 - Dot(n, ray.on)};
        context->DrawScene(scene, sceneContext, pickDevice, picker, count, planes);
        std::pair<double, int> expected{INFINITY, 0};
        for (const Bar_s& bar : bars)
            for (const auto& triangle : bar.triangles) expected = std::min(expected, {distanceTo(triangle, ray.on, along), bar.object});
        ASSERT_EQ(ray.nearest.second, expected.second) << "ray " << i;
        // Skipped when nothing is met, because infinity minus infinity is NaN and would fail the
        // comparison.
        ASSERT_TRUE(!expected.second || std::abs(ray.nearest.first - expected.first) < 1e-4);
        met += expected.second != 0;
    }
    // Guards against a run in which hardly any ray meets a bar and agreement would prove little.
    EXPECT_GT(met, 30);
}

// The flag for wholly inside must come from the shape itself. The first square spans columns 85 to
// 175 and rows 5 to 95: the brace at column 100 fits, though a corner of its box lies at column
// 58.
TEST_F(Lumora, ASlantedBraceIsWhollyInsideThoughItsBoxIsNot) {
    addBar(objects, index, material(red), {-3, -3, 0}, {3, 3, 0}, 0.1);
    camera->SetUp(0, {1, 1, 0});  // the brace stands upright, 85 pixels high; the corners of its box lie 42 pixels to the sides
    EXPECT_TRUE(pick(130, 50, 45).ends_with("+ "));
    EXPECT_FALSE(pick(130, 60, 45).ends_with("+ ")) << "its head sticks out";
    // Keeps x + y <= 0, the lower half on the screen. What remains runs from row 50 to 92 and fits
    // between rows 15 and 105, so the cut-off head no longer counts.
    const DxPlane_s lowerHalf{-1, -1, 0, 0};
    shown->SetClipPlanes({&lowerHalf, 1});
    EXPECT_TRUE(pick(130, 60, 45).ends_with("+ ")) << "all that is shown of it";
}

TEST_F(Lumora, SticksStandInOnlyForWhatIsTooThinToSee) {
    addBar(objects, index, material(red), {-90, 0.04, 0}, {90, 0.04, 0}, 0.02, 2);
    // At 2 mm a pixel the bar covers rows 20 to 40. Row 60 is outside it, yet close enough that a
    // drawn or picked stick would reach it.
    camera->SetScale(0, 0.002);
    EXPECT_EQ(pixel(100, 30), red);
    EXPECT_EQ(pixel(100, 60), black) << "no pipe around it";
    EXPECT_EQ(pick(100, 60), "");
    // The bar now lies at row 49.96, between the pixel centres 49.5 and 50.5, so its faces alone
    // would cover no centre and only the stick can make it visible.
    camera->SetScale(0, 1);  // a 25th of a pixel thick, and far from the middles of pixels
    EXPECT_TRUE(pixel(100, 49) == red || pixel(100, 50) == red);
}

// After each change, a picture asked for again through renderLumoraView must match, byte for byte,
// one rendered by the bitmap view. A tile is then held against its part of the whole picture, with
// a small allowance.
TEST_F(Lumora, APictureThatIsMendedOrTiledIsTheOneDrawnWhole) {
    const int m = material(red, blue);
    objects->SetColourA(style, m, 100, green);
    const std::vector<Bar_s> bars = addHeap(objects, index, m, 60);
    int symbols, symbol, instance;
    context->CreateLayer(3, &symbols, "test", 50);
    context->AttachLayer(scene, symbols);
    auto* s = ask<IDxLayerInterfaceSymbolLibrary>(context->GetLayer(symbols), 3);
    const double flag[] = {0, 0, 30, 0, 30, 20};
    s->CreateSymbol(&symbol);
    s->AddTriangles(symbol, 1, flag);
    s->CreateInstance(symbol, &instance);
    // Four different corners make the background vary everywhere, so a patch restored from the
    // wrong place would show.
    const unsigned char ground[] = {0, 0, 90, 255, 0, 90, 0, 255, 90, 0, 0, 255, 90, 90, 90, 255};
    ask<IDxRenderingInterfaceOpenGLSettings>(context->GetRenderer(device, renderer), 8)->SetBackground(2, 2, ground);
    auto* bitmap = ask<IDxViewInterfaceBitmapWin32>(context->GetView(view), 6);
    using Picture_t = std::vector<unsigned char>;
    const auto drawn = [&](int bytes = 200 * 100 * 3) {
        Picture_t rgb(bytes);
        EXPECT_EQ(bitmap->Render() | bitmap->GetPixels(rgb), 0);
        return rgb;
    };
    const auto mended = [&] {
        Picture_t rgb(200 * 100 * 3);
        EXPECT_EQ(find<renderLumoraView_t>("renderLumoraView")(root, contextHandle, view, 200, 100, rgb.data()), 0);
        return rgb;
    };
    camera->SetScale(0, 0.2);
    // From 100 m, 24 degrees cover about 42.5 m, close to the 40 m of the parallel projection, so
    // both show roughly the same part of the heap.
    camera->SetFieldOfView(0, 24);
    for (const int projection : {1, 2}) {
        camera->SetProjection(0, projection);
        // Takes other bars in each pass. Those of the first are already changed or deleted, and a
        // change without effect would fail the check that the picture differs.
        const Bar_s* some = &bars[10 * projection];
        const std::function<void()> changes[] = {[&] {
                                                     objects->SetObjectStates(states, 1, &some[0].object, 100);
                                                     objects->SetObjectStates(states, 1, &some[1].object, 100);
                                                 },
                                                 [&] {
                                                     objects->DeleteObject(some[2].object);
                                                     objects->DetachObject(index, some[3].object);
                                                 },
                                                 [&] {
                                                     addBar(objects, index, m, {-15, 5.0 * projection - 8, 9}, {-11, 4, 9}, 0.5);
                                                 },
                                                 [&] {
                                                     s->SetInstancePosition(instance, {3.0 * projection, -2, 12});
                                                 }};
        for (const auto& change : changes) {
            // Must come before the change: it gives the comparison its old picture and leaves the
            // view up to date, so that the next call has just this change to deal with.
            const Picture_t before = mended();
            change();
            const Picture_t after = mended();
            EXPECT_TRUE(after != before && after == drawn()) << "projection " << projection << ", change " << &change - changes;
        }

        const Picture_t whole = drawn();
        bitmap->SetSize(80, 40);
        // Draws the 80 x 40 pixels from (70, 20) onwards of a picture of 200 x 100.
        bitmap->SetTile(70, 20, 200, 100);
        const Picture_t tile = drawn(80 * 40 * 3);
        int different = 0;
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 80 * 3; ++x) different += std::abs(tile[y * 240 + x] - whole[(y + 20) * 600 + 210 + x]) > 2;
        EXPECT_LT(different, 60) << "of 9,600: lines that are cut may step a pixel sooner";
        bitmap->SetSize(200, 100);
        // Switches tiling off again, since the next pass compares full pictures.
        bitmap->SetTile(0, 0, 0, 0);
    }

    struct Screen : IDxPresenter {
        int heard = 0;
        void OnDirty(int, int, const DxRectangle_s&) override { ++heard; }
    } screen;
    // A second window on the same scene, with a camera of its own that the observed view does not
    // use.
    int other;
    context->CreateWindow(&other, "test", 51);
    context->GetWindow(other)->SetScene(scene);
    mended();
    find<attachLumoraPresenter_t>("attachLumoraPresenter")(root, &screen);
    ask<IDxWindowInterfaceCamera>(context->GetWindow(other), 3)->SetScale(0, 5);
    EXPECT_EQ(screen.heard, 0) << "the camera of another window";
}
