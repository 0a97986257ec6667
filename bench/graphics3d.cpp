// The 3-D rendering kit with 100,000 parts of 12 faces.

#include <benchmark/benchmark.h>

#include "geometry/vector_math.h"
#include "lumora/root.h"

extern "C" initializeLumora_t initializeLumora;

namespace {

constexpr int side = 316;

struct Scene {  // as the view code sets one up
    IDxContext* context;
    IDxLayerInterfaceBramixObjects* objects;
    IDxWindowInterfaceCamera* camera;
    IDxViewInterfaceBitmapWin32* bitmap;
    int layer, index, style, states, material, scene, sceneContext, device, renderer, view, window, pickDevice, picker;
    std::vector<int> parts;

    explicit Scene(IDxRoot* root) {
        int handle;
        root->CreateContext(&handle, "", 0);
        context = root->GetContext(handle);
        context->CreateLayer(4, &layer, "", 0);
        objects = static_cast<IDxLayerInterfaceBramixObjects*>(context->GetLayer(layer)->GetInterface(4));
        objects->CreateIndex(&index);
        objects->CreateStyle(&style, "", 0);
        objects->CreateStateSet(&states);
        objects->CreateMaterial(&material, "", 0);
        objects->SetColourA(style, material, 0, {200, 120, 60, 255});
        objects->SetColourA(style, material, 100, {255, 255, 0, 255});
        context->CreateScene(1, &scene, "", 0);
        context->AttachLayer(scene, layer);
        context->CreateSceneContext(scene, &sceneContext, "", 0);
        context->CreateDevice(1, &device, "", 0);
        context->CreateRenderer(device, &renderer, "", 0);
        context->CreateDevice(3, &pickDevice, "", 0);
        context->CreateRenderer(pickDevice, &picker, "", 0);
        context->CreateView(3, &view, "", 0);
        bitmap = static_cast<IDxViewInterfaceBitmapWin32*>(context->GetView(view)->GetInterface(6));
        bitmap->SetSize(1280, 800);
        context->CreateWindow(&window, "", 0);
        IDxWindow* w = context->GetWindow(window);
        w->SetView(view), w->SetScene(scene), w->SetSceneContext(sceneContext), w->SetDevice(device, renderer);
        camera = static_cast<IDxWindowInterfaceCamera*>(w->GetInterface(3));
        camera->SetProjection(0, 1);
        camera->SetPosition(0, {-100, -100, 300});
        camera->SetDirection(0, {1, 1, -1});
        camera->SetUp(0, {0, 0, 1});
        for (int i = 0; i < side * side; ++i) parts.push_back(add(i));
    }

    int add(int i) {
        const double x = i % side * 2, y = i / side * 2;
        const DxPoint_s c[] = {{x, y, 0}, {x + 1, y, 0}, {x + 1, y + 1, 0}, {x, y + 1, 0},
                               {x, y, 3}, {x + 1, y, 3}, {x + 1, y + 1, 3}, {x, y + 1, 3}};
        constexpr int faces[][4] = {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}};
        int object;
        objects->CreateObject(&object);
        objects->SetObjectMaterial(object, material);
        for (const auto& f : faces) {
            const DxPoint_s n = geometry::Cross(c[f[1]] - c[f[0]], c[f[2]] - c[f[0]]), normals[] = {n, n, n};
            const DxPoint_s one[] = {c[f[0]], c[f[1]], c[f[2]]}, two[] = {c[f[0]], c[f[2]], c[f[3]]};
            objects->AddTriangle(object, one, normals);
            objects->AddTriangle(object, two, normals);
            objects->AddEdge(object, c[f[0]], c[f[1]], n, n);
        }
        objects->Compile(object);
        objects->AttachObject(index, object);
        return object;
    }
};

IDxRoot* root() {
    static IDxRoot* made = [] {  // the kit only asks that there are services
        alignas(16) static char services[64] = {};
        return initializeLumora(reinterpret_cast<IDxCRT*>(services), reinterpret_cast<IDxTabraDb*>(services));
    }();
    return made;
}

Scene& scene() {
    static Scene all(root());
    return all;
}

void Load(benchmark::State& state) {
    for (auto _ : state) Scene all(root());
}
BENCHMARK(Load)->Unit(benchmark::kMillisecond)->Iterations(1);

void Pick(benchmark::State& state) {  // 10 pixels around the pointer, in perspective
    Scene& s = scene();
    int i = 0;
    for (auto _ : state) {
        const double x = 200 + ++i % 800, y = 300 + i % 400;
        DxPlane_s planes[32];
        constexpr int corners[][2] = {{-5, -5}, {5, -5}, {5, 5}, {-5, 5}};
        DxPoint_s eye, along[4];
        for (int k = 0; k < 4; ++k) s.camera->ScreenToWorld(0, x + corners[k][0], y + corners[k][1], &eye, &along[k]);
        for (int k = 0; k < 4; ++k) {
            const DxPoint_s n = geometry::Normalised(geometry::Cross(along[k], along[(k + 1) % 4]));
            planes[k] = {n.x, n.y, n.z, -geometry::Dot(n, eye)};
        }
        s.context->DrawScene(s.scene, s.sceneContext, s.pickDevice, s.picker, 4, planes);
    }
}
BENCHMARK(Pick)->Unit(benchmark::kMicrosecond);

void Render(benchmark::State& state) {
    scene().bitmap->Render();
    for (auto _ : state) scene().bitmap->Render();
}
BENCHMARK(Render)->Unit(benchmark::kMillisecond);

void HighlightThousandAndRender(benchmark::State& state) {
    Scene& s = scene();
    bool on = false;
    for (auto _ : state) {
        s.objects->SetObjectStates(s.states, 1000, s.parts.data() + 5000, (on = !on) ? 100 : 0);
        s.bitmap->Render();
    }
}
BENCHMARK(HighlightThousandAndRender)->Unit(benchmark::kMillisecond);

void ReplacePartAndRender(benchmark::State& state) {
    Scene& s = scene();
    int i = 0;
    for (auto _ : state) {
        int& part = s.parts[++i % s.parts.size()];
        s.objects->DeleteObject(part);
        part = s.add(i);
        s.bitmap->Render();
    }
}
BENCHMARK(ReplacePartAndRender)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
