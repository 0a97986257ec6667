// The 3-D rendering kit with a frame of I-sections, all in view, in 1280 x 800 pixels. Times are those of all threads. Targets:
//   Picture/100000 at most 3 x Picture/1000; Highlight and Cursor at most a tenth of the picture; at most 6 KB for each part.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cmath>
#include <map>

#include "geometry/vector_math.h"
#include "lumora/root.h"

// Builds a frame of I-sections through the interfaces of the 3-D kit and times drawing, picking,
// highlighting and replacing parts. scene() makes one Scene for each size on first use, keeps it
// for the benchmarks that follow and draws it before handing it over, so their loops do not pay
// for the first picture. Load measures exactly that first use and therefore has to run before
// others of its size. Changes made by one benchmark, such as a highlighted part, are still there
// for the next.
extern "C" initializeLumora_t initializeLumora;
extern "C" renderLumoraView_t renderLumoraView;

namespace {

struct Scene {  // as the view code sets one up
    IDxContext* context;
    IDxLayerInterfaceBramixObjects* objects;
    IDxWindowInterfaceCamera* camera;
    IDxViewEventHandler* host;
    IDxInteractorParameterInterface* pointer;
    IDxRoot* root;
    int handle, bays;
    // Three bytes for each pixel of the picture. The size must agree with the one given to OnSize
    // and to the drawing call.
    std::vector<unsigned char> rgb = std::vector<unsigned char>(1280 * 800 * 3);
    int layer, index, style, states, material, scene, sceneContext, device, renderer, view, window, pickDevice, picker;
    std::vector<int> parts;

    // A node has three parts, so count / 30 is the number of nodes on each of ten storeys, and its
    // root the bays along one side. For 1,000 parts that is 5.77, made 6: 36 nodes or 108 parts a
    // storey, and ten storeys. Adding 1 keeps a scene of one part from having no bays.
    Scene(IDxRoot* kit, int count) : root(kit), bays(int(std::sqrt(count / 30.0)) + 1) {  // up to ten storeys
        root->CreateContext(&handle, "", 0);
        context = root->GetContext(handle);
        context->CreateLayer(4, &layer, "", 0);
        objects = static_cast<IDxLayerInterfaceBramixObjects*>(context->GetLayer(layer)->GetInterface(4));
        objects->CreateIndex(&index);
        objects->CreateStyle(&style, "", 0);
        objects->CreateStateSet(&states);
        objects->CreateMaterial(&material, "", 0);
        objects->SetColourA(style, material, 0, {200, 120, 60, 255});
        // The colour for state 100, which Highlight gives to a part; state 0 is the usual one.
        objects->SetColourA(style, material, 100, {255, 255, 0, 255});
        context->CreateScene(1, &scene, "", 0);
        context->AttachLayer(scene, layer);
        context->CreateSceneContext(scene, &sceneContext, "", 0);
        context->CreateDevice(1, &device, "", 0);
        context->CreateRenderer(device, &renderer, "", 0);
        // Picking gets a device and renderer of its own. They are not set on the window, so a pick
        // leaves the picture alone.
        context->CreateDevice(3, &pickDevice, "", 0);
        context->CreateRenderer(pickDevice, &picker, "", 0);
        context->CreateView(1, &view, "", 0);
        host = static_cast<IDxViewEventHandler*>(context->GetView(view)->GetInterface(3));
        host->OnSize(1280, 800);
        int interactor;
        context->CreateInteractor(1, &interactor, "", 0);
        pointer = static_cast<IDxInteractorParameterInterface*>(context->GetInteractor(interactor)->GetInterface(2));
        context->CreateWindow(&window, "", 0);
        IDxWindow* w = context->GetWindow(window);
        w->SetView(view);
        w->SetScene(scene);
        w->SetSceneContext(sceneContext);
        w->SetDevice(device, renderer);
        camera = static_cast<IDxWindowInterfaceCamera*>(w->GetInterface(3));
        w->SetInteractor(interactor);
        auto* shown = static_cast<IDxSceneInterfacePresentation*>(context->GetSceneContext(scene, sceneContext)->GetInterface(1));
        int light;
        const float towardsLight[] = {-0.3f, -0.5f, 0.8f};
        shown->AddLight(&light);
        shown->SetLightDirection(light, towardsLight);
        const double width = 6.0 * bays;
        const DxPoint_s direction{0.8, 1, -0.7};
        camera->SetProjection(0, 1);
        // Steps back from the middle of the frame, further for a wider one, so that all of it
        // stays in view. With 6 bays the width is 36, the step 71 times the direction, and the
        // camera stands at -38.8, -53, 64.7.
        camera->SetPosition(0, DxPoint_s{width / 2, width / 2, 15} - direction * (width + 35));
        camera->SetDirection(0, direction);
        camera->SetUp(0, {0, 0, 1});
        // Comes after the layer, index and material exist, since add uses them. The object for
        // part i is kept at parts[i].
        for (int i = 0; i < count; ++i) parts.push_back(add(i));
    }

    int add(int i) {  // at each node a column and two beams, as the drawers hand them over
        const int node = i / 3;
        // Fills a storey bay by bay and then goes up by 3.6. With 6 bays, i = 110 is node 36, the
        // first of the second storey, at 0, 0, 7.2; its remainder of 2 makes it the beam along y.
        // A column hangs down from its node, hence the 1 added to the storey.
        const DxPoint_s start{6.0 * (node % bays), 6.0 * (node / bays % bays), 3.6 * (node / bays / bays + 1)};
        const DxPoint_s along = i % 3 == 0 ? DxPoint_s{0, 0, -3.6} : i % 3 == 1 ? DxPoint_s{6, 0, 0} : DxPoint_s{0, 6, 0};
        const DxPoint_s up = i % 3 == 0 ? DxPoint_s{1, 0, 0} : DxPoint_s{0, 0, 1}, side = geometry::Normalised(geometry::Cross(along, up));
        // Half sizes, measured from the axis: the section is 0.15 wide and 0.3 high, with a web of
        // 0.008 and flanges of 0.139 to 0.15 from the middle.
        constexpr double b = 0.075, h = 0.15, s = 0.004, t = 0.139;
        constexpr double outline[12][2] = {{-b, -h}, {b, -h}, {b, -t}, {s, -t}, {s, t},   {b, t},
                                           {b, h},   {-b, h}, {-b, t}, {-s, t}, {-s, -t}, {-b, -t}};
        // The remainder closes the outline: corner 12 is corner 0 again, which the last side
        // needs.
        const auto at = [&](int k) { return start + side * outline[k % 12][0] + up * outline[k % 12][1]; };
        int object;
        objects->CreateObject(&object);
        objects->SetObjectMaterial(object, material);
        const auto face = [&](DxPoint_s p, DxPoint_s q, DxPoint_s r, DxPoint_s last) {
            // Splits the face along the diagonal from p to r. The corners must be given in order
            // around the face, or the two triangles would overlap.
            const DxPoint_s one[] = {p, q, r}, two[] = {p, r, last};
            objects->AddTriangle(object, one, nullptr);
            objects->AddTriangle(object, two, nullptr);
        };
        for (int k = 0; k < 12; ++k) {
            face(at(k), at(k + 1), at(k + 1) + along, at(k) + along);
            objects->AddEdge(object, at(k), at(k) + along, up, side);
            // With the edge along the part, each side adds three edges, so a part has 36.
            for (const DxPoint_s& end : {DxPoint_s{}, along}) objects->AddEdge(object, at(k) + end, at(k + 1) + end, up, along);
        }
        // The outline is not convex, so each end is put together from three rectangles: one
        // flange, the web and the other flange. That is 12 triangles for both ends and, with the
        // 24 of the sides, 36 for a part.
        for (const DxPoint_s& end : {DxPoint_s{}, along})
            for (const auto& [p, q, r, last] : {std::array{0, 1, 2, 11}, {10, 3, 4, 9}, {8, 5, 6, 7}})
                face(at(p) + end, at(q) + end, at(r) + end, at(last) + end);
        const DxPoint_s axis[] = {start, start + along};
        objects->AddTubes(object, 2, axis, 2 * h);
        // Comes when the geometry is complete, before the object is attached to the index.
        objects->Compile(object);
        objects->AttachObject(index, object);
        return object;
    }

    void Show() { renderLumoraView(root, handle, view, 1280, 800, rgb.data()); }
};

IDxRoot* root() {
    static IDxRoot* made = [] {  // the kit only asks that there are services
        // Static, so that the kit may keep the pointers for as long as the program runs.
        alignas(16) static char services[64] = {};
        return initializeLumora(reinterpret_cast<IDxCRT*>(services), reinterpret_cast<IDxTabraDb*>(services));
    }();
    return made;
}

Scene& scene(const benchmark::State& state) {
    static std::map<int64_t, Scene> bySize;
    // The scene is built in place, and only if this size is new. A map does not move its entries,
    // so references handed out earlier stay valid when another size is added.
    Scene& s = bySize.try_emplace(state.range(), root(), int(state.range())).first->second;
    s.Show();
    return s;
}

void Sizes(benchmark::internal::Benchmark* b) {
    b->Arg(1000)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
}

void Load(benchmark::State& state) {
    // Bytes in use on the heap plus the large blocks that the allocator maps separately; without
    // the second, big arrays would be missed.
    const auto used = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
    Scene(root(), 1).Show();  // the driver takes its own once
    const double before = used();
    for (auto _ : state) scene(state);
    // Covers the scene and all that its first picture made the kit and the driver keep. One
    // iteration is enough, as a second would find the scene already there.
    state.counters["bytes for a part"] = (used() - before) / double(state.range());
}
BENCHMARK(Load)->Arg(100000)->Unit(benchmark::kMillisecond)->Iterations(1);

void Pick(benchmark::State& state) {  // 10 pixels around the pointer, in perspective
    Scene& s = scene(state);
    int i = 0;
    for (auto _ : state) {
        const double x = 200 + ++i % 800, y = 300 + i % 400;
        DxPlane_s planes[32];
        constexpr int corners[][2] = {{-5, -5}, {5, -5}, {5, 5}, {-5, 5}};
        DxPoint_s eye, along[4];
        // One ray for each corner of a square of 10 x 10 pixels around the pointer.
        for (int k = 0; k < 4; ++k) s.camera->ScreenToWorld(0, x + corners[k][0], y + corners[k][1], &eye, &along[k]);
        for (int k = 0; k < 4; ++k) {
            // Each side plane holds the eye and two neighbouring rays. Its normal is their cross
            // product, and the last number makes the plane pass through the eye. The four planes
            // enclose the narrow pyramid in which parts are picked, and 4 is the count passed on
            // below.
            const DxPoint_s n = geometry::Normalised(geometry::Cross(along[k], along[(k + 1) % 4]));
            planes[k] = {n.x, n.y, n.z, -geometry::Dot(n, eye)};
        }
        s.context->DrawScene(s.scene, s.sceneContext, s.pickDevice, s.picker, 4, planes);
    }
}
BENCHMARK(Pick)->Apply(Sizes);

void Picture(benchmark::State& state) {
    Scene& s = scene(state);
    int i = 0;
    for (auto _ : state) {
        // Switches between 61 and 60 degrees, so that no picture is the same as the one before and
        // none can be reused.
        s.camera->SetFieldOfView(0, 61 - i++ % 2);
        s.Show();
    }
}
BENCHMARK(Picture)->Apply(Sizes);

void Highlight(benchmark::State& state) {
    Scene& s = scene(state);
    size_t i = 0;
    for (auto _ : state) {
        s.objects->SetObjectStates(s.states, 1, &s.parts[i % s.parts.size()], 0);
        // 7919 is a prime that does not divide the sizes used, so the steps jump about the model
        // and meet every part before one repeats: with 1,000 parts 919, 838, 757. The line above
        // first takes the highlight off the part of the pass before.
        s.objects->SetObjectStates(s.states, 1, &s.parts[(i += 7919) % s.parts.size()], 100);
        s.Show();
    }
}
BENCHMARK(Highlight)->Apply(Sizes);

void Cursor(benchmark::State& state) {
    Scene& s = scene(state);
    s.host->OnMouseMove(10, 10, 1);
    double x = 0;
    for (auto _ : state) {
        // The end moves a little in each pass, so there is a new line to draw each time.
        const DxPoint_s line[] = {{0, 0, 0}, {x += 0.01, 30, 10}};
        s.pointer->SetGuideLines(1, line);
        s.Show();
    }
}
BENCHMARK(Cursor)->Apply(Sizes);

void ReplacePartAndMeasureScene(benchmark::State& state) {
    Scene& s = scene(state);
    size_t i = 0;
    for (auto _ : state) {
        i = (i + 7919) % s.parts.size();
        s.objects->DeleteObject(s.parts[i]);
        // Made again from the same number, so it returns to the same place. The new handle must
        // replace the old one, which is deleted and would otherwise be used by the next pass or a
        // later benchmark.
        s.parts[i] = s.add(int(i));
        double near, far;
        // Asks for the depth straight after the change, so that measuring the scene again is part
        // of each pass.
        s.camera->GetDepthRange(0, &near, &far);
    }
}
BENCHMARK(ReplacePartAndMeasureScene)->Apply(Sizes);

void MakeAndDeleteLetters(benchmark::State& state) {  // 10,000, a symbol each
    // A scene of its own, so that the extra layer does not get into the shared ones.
    Scene s(root(), 1);
    int layer;
    s.context->CreateLayer(3, &layer, "", 0);
    s.context->AttachLayer(s.scene, layer);
    auto* symbols = static_cast<IDxLayerInterfaceSymbolLibrary*>(s.context->GetLayer(layer)->GetInterface(3));
    for (auto _ : state) {
        std::vector<int> letters(10000);
        for (int instance, i = 0; int& letter : letters) {
            const double stroke[] = {0, 0, 8, 12};
            symbols->CreateSymbol(&letter);
            symbols->AddLines(letter, 1, stroke);
            symbols->CreateInstance(letter, &instance);
            // 100 letters to a row: i = 250 stands at 50, 2.
            symbols->SetInstancePosition(instance, {double(i % 100), double(i / 100), 0});
            ++i;
        }
        // Part of the time as well. It also empties the layer, so each pass starts with the same
        // scene.
        for (const int letter : letters) symbols->DeleteSymbol(letter);
    }
}
BENCHMARK(MakeAndDeleteLetters)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
