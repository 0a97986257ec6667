#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <cmath>
#include <cstring>

#include "lumora/kit.h"
#include "pixela/raster.h"

// Pictures are made with OpenGL 3.3 on a context without any surface, so no display is needed; without a graphics card it is software.
//
// Model objects lie in batches, by cubes of space: one buffer each, built again when one of its objects changed. How objects look is not
// in there but in a table of colours for each scene context, so that highlighting changes no geometry.

namespace lumora {

using geometry::Dot;
using geometry::Length;

namespace {

constexpr size_t batchVertices = 65536;
constexpr double batchCube = 100;      // metres
constexpr int texels = 3;              // of one object in the table: faces, lines, (shown, line width, highlighted)
constexpr double unseen = 0.02 * 255;  // alpha below is not drawn
constexpr int mostLights = 8;

const char* const lookSource = R"(
uniform samplerBuffer looks;
uniform mat4 matrix;
uniform vec4 clip[6];
uniform vec3 eye, direction;   // relative to the batch, as all points
uniform bool perspective;
out float gl_ClipDistance[6];
vec3 towardsEye(vec3 p) { return perspective ? normalize(eye - p) : -direction; }
void place(vec3 p, bool highlighted, bool shown) {
    gl_Position = shown ? matrix * vec4(p, 1) : vec4(2, 2, 2, 1);   // outside
    if (highlighted) gl_Position.z -= 1e-5 * gl_Position.w;         // wins where depths are equal
    for (int i = 0; i < 6; ++i) gl_ClipDistance[i] = dot(clip[i], vec4(p, 1));
}
)";

const char* const faceVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in uint object;
uniform bool transparent;
out vec3 at, across;
flat out vec4 colour;
void main() {
    colour = texelFetch(looks, int(object) * 3);
    vec4 info = texelFetch(looks, int(object) * 3 + 2);
    at = position, across = normal.xyz;
    place(position, info.z > 0.5, info.x > 0.5 && colour.a >= 0.02 && (colour.a < 0.995) == transparent);
}
)";

const char* const fogSource = R"(
uniform vec4 fog;   // depth where it begins and ends, strength there
uniform vec3 ground, eye, direction;
vec3 foggy(vec3 colour, vec3 p) {
    float depth = dot(p - eye, direction);
    return fog.z > 0 ? mix(colour, ground, fog.z * clamp((depth - fog.x) / max(fog.y - fog.x, 1e-6), 0, 1)) : colour;
}
out vec4 result;
)";

const char* const faceFragment = R"(
in vec3 at, across;
flat in vec4 colour;
uniform bool perspective;
uniform vec3 ambient, lightColour[8];
uniform vec4 light[8];   // place or direction; 1: a point light
uniform int lightCount;
void main() {
    vec3 n = normalize(across), seen = perspective ? eye - at : -direction;
    if (dot(n, seen) < 0) n = -n;   // seen from behind
    vec3 shine = ambient;
    for (int i = 0; i < lightCount; ++i)
        shine += lightColour[i] * max(dot(n, normalize(light[i].w > 0.5 ? light[i].xyz - at : light[i].xyz)), 0);
    result = vec4(foggy(colour.rgb * min(shine, vec3(1)), at), colour.a);
}
)";

const char* const lineVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal1;   // w: 0 line, 1 edge, 2 crease
layout(location = 2) in vec4 normal2;
layout(location = 3) in uint object;
uniform float width;
out vec3 at;
flat out vec4 colour;
flat out float shown;   // of the whole line: its last end decides
void main() {
    colour = texelFetch(looks, int(object) * 3 + 1);
    vec4 info = texelFetch(looks, int(object) * 3 + 2);
    at = position;
    vec3 seen = towardsEye(position);
    bool outline = (dot(normal1.xyz, seen) > 0) != (dot(normal2.xyz, seen) > 0);
    shown = normal1.w * 127 < 1.5 || dot(normal1.xyz, normal2.xyz) < 0.94 || outline ? 1 : 0;
    place(position, info.z > 0.5, info.x > 0.5 && colour.a >= 0.02 && abs(info.y * 255 - width) < 0.5);
}
)";

const char* const lineFragment = R"(
in vec3 at;
flat in vec4 colour;
flat in float shown;
void main() {
    if (shown < 0.5) discard;
    result = vec4(foggy(colour.rgb, at), colour.a);
}
)";

const char* const flatVertex = R"(
layout(location = 0) in vec4 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 paint;
out vec2 on;
out vec4 colour;
void main() {
    gl_Position = position;
    on = uv, colour = paint;
}
)";

const char* const flatFragment = R"(
in vec2 on;
in vec4 colour;
uniform sampler2D picture;
uniform bool textured;
out vec4 result;
void main() {
    result = textured ? colour * texture(picture, on) : colour;
    if (result.a < 0.02) discard;
}
)";

struct FaceVertex_s {
    float x, y, z;
    Normal_t normal;
    uint32_t object;
};

struct LineVertex_s {
    float x, y, z;
    Normal_t normal1, normal2;
    uint32_t object;
};

struct FlatVertex_s {  // in clip space
    float x, y, z, w, u, v;
    DxColour_s colour;
};

struct Range_s {
    int object;
    uint32_t first, count;  // indices
    DxPoint_s centre;
};

struct Batch_s {
    DxPoint_s centre;
    Box_t box;
    std::vector<int> objects;
    size_t vertices = 0;
    bool isOld = true;
    GLuint arrays[2] = {}, buffers[3] = {};  // faces and lines; vertices, indices, lines
    std::vector<Range_s> ranges;
    GLsizei indexCount = 0, lineVertexCount = 0;

    ~Batch_s() {
        glDeleteVertexArrays(2, arrays);
        glDeleteBuffers(3, buffers);
    }
};

struct Table_s {  // of looks, for one layer in one scene context
    GLuint buffer = 0, texture = 0;
    std::vector<DxColour_s> content;
    uint64_t layerChanges = 0, contextChanges = 0;
    bool widths[9] = {};  // that lines have
    ~Table_s() {
        glDeleteTextures(1, &texture);
        glDeleteBuffers(1, &buffer);
    }
};

struct LayerContent_s {
    std::map<std::array<int64_t, 3>, std::vector<std::unique_ptr<Batch_s>>> cubes;
    std::unordered_map<int, Batch_s*> places;
    std::map<const SceneContext_c*, Table_s> tables;
    int lastObject = 0;
};

struct Frame_s {  // what is drawn into
    int width = 0, height = 0, samples = -1;
    GLuint buffer = 0, colour = 0, depth = 0;
};

class Engine_c {
public:
    static Engine_c* Open() {  // null when this machine makes no pictures
        static Engine_c& engine = *new Engine_c;
        return engine.use() ? &engine : nullptr;
    }

    GLuint faces = 0, lines = 0, flat = 0;
    std::map<const Layer_c*, LayerContent_s> layers;
    Frame_s plain, smooth;

    void Prepare(Frame_s& f, int width, int height, int samples) {
        if (f.width != width || f.height != height || f.samples != samples) {
            if (!f.buffer) glGenFramebuffers(1, &f.buffer), glGenRenderbuffers(1, &f.colour), glGenRenderbuffers(1, &f.depth);
            f.width = width, f.height = height, f.samples = samples;
            glBindFramebuffer(GL_FRAMEBUFFER, f.buffer);
            glBindRenderbuffer(GL_RENDERBUFFER, f.colour);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, f.colour);
            glBindRenderbuffer(GL_RENDERBUFFER, f.depth);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT32F, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, f.depth);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, f.buffer);
    }

private:
    Engine_c() {
        if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")) return;
        display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API)) return;
        const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 3, EGL_NONE};
        EGLConfig config;
        EGLint count = 0;
        if (!eglChooseConfig(display, wanted, &config, 1, &count) || count < 1) return;
        context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        if (!use()) return;
        faces = program({lookSource, faceVertex}, {fogSource, faceFragment});
        lines = program({lookSource, lineVertex}, {fogSource, lineFragment});
        flat = program({flatVertex}, {flatFragment});
        if (!faces || !lines || !flat) context = EGL_NO_CONTEXT;
    }

    bool use() { return context != EGL_NO_CONTEXT && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context); }

    static GLuint program(std::vector<const char*> vertex, std::vector<const char*> fragment) {
        const GLuint made = glCreateProgram();
        for (const auto& [kind, sources] : {std::pair{GL_VERTEX_SHADER, &vertex}, {GL_FRAGMENT_SHADER, &fragment}}) {
            sources->insert(sources->begin(), "#version 330 core\n");
            const GLuint shader = glCreateShader(GLenum(kind));
            glShaderSource(shader, GLsizei(sources->size()), sources->data(), nullptr);
            glCompileShader(shader);
            glAttachShader(made, shader);
            glDeleteShader(shader);
        }
        glLinkProgram(made);
        GLint good = 0;
        glGetProgramiv(made, GL_LINK_STATUS, &good);
        return good ? made : 0;
    }

    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext context = EGL_NO_CONTEXT;
};
bool isOpen = false;  // some picture was made

void upload(GLenum target, GLuint buffer, const auto& content) {
    glBindBuffer(target, buffer);
    glBufferData(target, GLsizeiptr(content.size() * sizeof content[0]), content.data(), GL_STATIC_DRAW);
}

void attribute(GLuint number, int size, GLenum type, bool isNumber, size_t stride, size_t offset) {
    glEnableVertexAttribArray(number);
    const void* at = reinterpret_cast<const void*>(offset);
    if (type == GL_UNSIGNED_INT)
        glVertexAttribIPointer(number, size, type, GLsizei(stride), at);
    else
        glVertexAttribPointer(number, size, type, !isNumber, GLsizei(stride), at);
}

// Batches

void removeObject(LayerContent_s& content, int object) {
    const auto found = content.places.find(object);
    if (found == content.places.end()) return;
    std::erase(found->second->objects, object);
    found->second->isOld = true;
    content.places.erase(found);
}

void placeObject(LayerContent_s& content, const Layer_c& layer, int object) {
    removeObject(content, object);
    const Item_s item = layer.Get(object, {});
    if (!item.geometry) return;
    const DxPoint_s c = item.geometry->centre;
    const auto cube = [](double v) { return int64_t(std::floor(v / batchCube)); };
    auto& batches = content.cubes[{cube(c.x), cube(c.y), cube(c.z)}];
    const size_t vertices = item.geometry->vertices.size() + 2 * item.geometry->lines.size();
    auto room = std::ranges::find_if(batches, [&](const auto& b) { return b->vertices + vertices <= batchVertices; });
    if (room == batches.end()) {
        room = batches.insert(batches.end(), std::make_unique<Batch_s>());
        (*room)->centre = c;
    }
    (*room)->objects.push_back(object);
    (*room)->vertices += vertices;
    (*room)->isOld = true;
    content.places[object] = room->get();
    content.lastObject = std::max(content.lastObject, object);
}

void build(Batch_s& batch, const Layer_c& layer) {
    std::vector<FaceVertex_s> vertices;
    std::vector<uint32_t> indices;
    std::vector<LineVertex_s> lines;
    batch.ranges.clear();
    batch.box = {};
    for (const int object : batch.objects) {
        const auto geometry = layer.Get(object, {}).geometry;
        const DxPoint_s shift = geometry->centre - batch.centre;
        const auto first = uint32_t(vertices.size());
        for (const Vertex_s& v : geometry->vertices)
            vertices.push_back({float(v.x + shift.x), float(v.y + shift.y), float(v.z + shift.z), v.normal, uint32_t(object)});
        batch.ranges.push_back({object, uint32_t(indices.size()), uint32_t(geometry->triangles.size()), geometry->centre});
        for (const uint32_t i : geometry->triangles) indices.push_back(first + i);
        for (const Line_s& l : geometry->lines)
            for (const float* p : {l.a, l.b})
                lines.push_back(
                    {float(p[0] + shift.x), float(p[1] + shift.y), float(p[2] + shift.z), l.normal1, l.normal2, uint32_t(object)});
        batch.box.Add(geometry->box);
    }
    batch.vertices = vertices.size() + lines.size();
    batch.indexCount = GLsizei(indices.size()), batch.lineVertexCount = GLsizei(lines.size());
    batch.isOld = false;

    if (!batch.arrays[0]) glGenVertexArrays(2, batch.arrays), glGenBuffers(3, batch.buffers);
    glBindVertexArray(batch.arrays[0]);
    upload(GL_ARRAY_BUFFER, batch.buffers[0], vertices);
    upload(GL_ELEMENT_ARRAY_BUFFER, batch.buffers[1], indices);
    attribute(0, 3, GL_FLOAT, true, sizeof(FaceVertex_s), 0);
    attribute(1, 4, GL_BYTE, false, sizeof(FaceVertex_s), offsetof(FaceVertex_s, normal));
    attribute(2, 1, GL_UNSIGNED_INT, true, sizeof(FaceVertex_s), offsetof(FaceVertex_s, object));
    glBindVertexArray(batch.arrays[1]);
    upload(GL_ARRAY_BUFFER, batch.buffers[2], lines);
    attribute(0, 3, GL_FLOAT, true, sizeof(LineVertex_s), 0);
    attribute(1, 4, GL_BYTE, false, sizeof(LineVertex_s), offsetof(LineVertex_s, normal1));
    attribute(2, 4, GL_BYTE, false, sizeof(LineVertex_s), offsetof(LineVertex_s, normal2));
    attribute(3, 1, GL_UNSIGNED_INT, true, sizeof(LineVertex_s), offsetof(LineVertex_s, object));
}

LayerContent_s& contentOf(Engine_c& engine, Layer_c& layer) {
    LayerContent_s& content = engine.layers[&layer];
    const std::vector<int> changed = layer.isUploaded ? std::exchange(layer.changedObjects, {}) : layer.All();
    layer.isUploaded = true;
    for (const int object : changed) placeObject(content, layer, object);
    for (auto& [cube, batches] : content.cubes) {
        std::erase_if(batches, [](const auto& b) { return b->objects.empty(); });
        for (const auto& batch : batches)
            if (batch->isOld) build(*batch, layer);
    }
    return content;
}

Look_s lookIn(SceneContext_c& sceneContext, Layer_c& layer, int object, int index, int* state = nullptr) {
    int style = 0, stateSet = 0;
    sceneContext.GetStyle(layer.handle, index, &style);
    sceneContext.GetStateSet(layer.handle, index, &stateSet);
    if (state) *state = stateSet;
    return layer.LookOf(object, style, stateSet);
}

Table_s& tableOf(LayerContent_s& content, Layer_c& layer, SceneContext_c& sceneContext) {
    Table_s& table = content.tables[&sceneContext];
    if (table.texture && table.layerChanges == layer.lookChanges && table.contextChanges == sceneContext.changes) return table;
    table.layerChanges = layer.lookChanges, table.contextChanges = sceneContext.changes;
    table.content.assign(size_t(content.lastObject + 1) * texels, DxColour_s{0, 0, 0, 0});
    std::ranges::fill(table.widths, false);
    for (const auto& [object, batch] : content.places) {
        const int index = sceneContext.VisibleIndex(layer, object);
        if (!index) continue;
        const Look_s look = lookIn(sceneContext, layer, object, index);
        DxColour_s* to = &table.content[size_t(object) * texels];
        to[0] = look.a;
        to[1] = layer.kind == 5 ? look.a : look.b;
        to[2] = {255, uint8_t(look.mode), uint8_t(look.isHighlighted ? 255 : 0), 0};
        table.widths[look.mode] = true;
    }
    if (!table.texture) glGenBuffers(1, &table.buffer), glGenTextures(1, &table.texture);
    upload(GL_TEXTURE_BUFFER, table.buffer, table.content);
    glBindTexture(GL_TEXTURE_BUFFER, table.texture);
    glTexBuffer(GL_TEXTURE_BUFFER, GL_RGBA8, table.buffer);
    return table;
}

// One camera's picture

class Painter_c {
public:
    Painter_c(Engine_c& e, Context_s& c, SceneContext_c& s, const Camera_s& cam, const Projector_c& p, std::pair<double, double> depths,
              DxColour_s g, bool edges)
        : engine(e),
          context(c),
          sceneContext(s),
          camera(cam),
          projector(p),
          near(depths.first),
          far(depths.second),
          ground(g),
          edgesOnly(edges) {}

    void Draw(const std::vector<int>& layers) {
        std::vector<Layer_c*> batched, single;
        for (const int handle : layers)
            if (Layer_c* layer = context.layers.Get(handle)) (layer->kind == 2 || layer->kind == 3 ? single : batched).push_back(layer);

        for (size_t i = 0; i < sceneContext.clipPlanes.size(); ++i) glEnable(GLenum(GL_CLIP_DISTANCE0 + i));
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glPolygonOffset(1, 1);  // lines lie on faces
        for (Layer_c* layer : batched) faces(*layer, false);
        for (Layer_c* layer : batched) linesOf(*layer);
        glDepthMask(GL_FALSE);
        for (Layer_c* layer : batched) faces(*layer, true);
        glDepthMask(GL_TRUE);
        glDisable(GL_POLYGON_OFFSET_FILL);
        for (int i = 0; i < 6; ++i) glDisable(GLenum(GL_CLIP_DISTANCE0 + i));
        for (Layer_c* layer : single) things(*layer);
        Flush();
    }

    void Line(DxPoint_s a, DxPoint_s b, DxColour_s colour, int width) {
        const DxPoint_s centre = (a + b) / 2;
        begin(0, width);
        add(a, centre, colour);
        add(b, centre, colour);
    }

    void Flush() {  // what was collected in clip space
        if (vertices.empty()) return;
        GLuint array, buffer;
        glGenVertexArrays(1, &array);
        glGenBuffers(1, &buffer);
        glBindVertexArray(array);
        upload(GL_ARRAY_BUFFER, buffer, vertices);
        attribute(0, 4, GL_FLOAT, true, sizeof(FlatVertex_s), 0);
        attribute(1, 2, GL_FLOAT, true, sizeof(FlatVertex_s), offsetof(FlatVertex_s, u));
        attribute(2, 4, GL_UNSIGNED_BYTE, false, sizeof(FlatVertex_s), offsetof(FlatVertex_s, colour));
        glUseProgram(engine.flat);
        for (size_t i = 0; i < runs.size(); ++i) {
            const Run_s& run = runs[i];
            const size_t end = i + 1 < runs.size() ? runs[i + 1].first : vertices.size();
            glUniform1i(glGetUniformLocation(engine.flat, "textured"), run.texture != 0);
            glBindTexture(GL_TEXTURE_2D, run.texture);
            if (run.width) glLineWidth(float(run.width));
            glDrawArrays(run.width ? GL_LINES : GL_TRIANGLES, GLint(run.first), GLsizei(end - run.first));
        }
        glDeleteBuffers(1, &buffer);
        glDeleteVertexArrays(1, &array);
        vertices.clear();
        runs.clear();
    }

private:
    struct Run_s {
        GLuint texture;
        int width;  // of lines; 0: triangles
        size_t first;
    };

    void begin(GLuint texture, int width) {
        if (runs.empty() || runs.back().texture != texture || runs.back().width != width) runs.push_back({texture, width, vertices.size()});
    }

    void add(DxPoint_s p, DxPoint_s centre, DxColour_s colour, float u = 0, float v = 0) {
        if (centre != matrixCentre) projector.Matrix(matrixCentre = centre, near, far, matrix);
        const DxPoint_s d = p - centre;
        FlatVertex_s vertex{0, 0, 0, 0, u, v, colour};
        float* out[] = {&vertex.x, &vertex.y, &vertex.z, &vertex.w};
        for (int i = 0; i < 4; ++i) *out[i] = float(matrix[i] * d.x + matrix[4 + i] * d.y + matrix[8 + i] * d.z + matrix[12 + i]);
        vertices.push_back(vertex);
    }

    void setUniforms(GLuint program, DxPoint_s centre) {
        glUseProgram(program);
        const auto at = [program](const char* name) { return glGetUniformLocation(program, name); };
        const auto vector = [&](const char* name, DxPoint_s v) { glUniform3f(at(name), float(v.x), float(v.y), float(v.z)); };
        float m[16];
        projector.Matrix(centre, near, far, m);
        glUniformMatrix4fv(at("matrix"), 1, GL_FALSE, m);
        vector("eye", projector.position - centre);
        vector("direction", projector.direction);
        glUniform1i(at("perspective"), projector.isPerspective);
        vector("ground", DxPoint_s{double(ground.red), double(ground.green), double(ground.blue)} / 255);

        float planes[6][4] = {};
        for (size_t i = 0; i < sceneContext.clipPlanes.size(); ++i) {
            const DxPlane_s& q = sceneContext.clipPlanes[i];
            planes[i][0] = float(q.a), planes[i][1] = float(q.b), planes[i][2] = float(q.c), planes[i][3] = float(Side(q, centre));
        }
        glUniform4fv(at("clip"), 6, planes[0]);

        const double nearSide = Dot(camera.sphereCentre - projector.position, projector.direction) - camera.sphereRadius;
        const double start = camera.fogMode == 2 ? nearSide + 2 * camera.sphereRadius * camera.fogStart : near;
        const double end = camera.fogMode == 2 ? nearSide + 2 * camera.sphereRadius * camera.fogEnd : far;
        glUniform4f(at("fog"), float(start), float(end), camera.fogMode ? 0.7f : 0.0f, 0);

        vector("ambient",
               DxPoint_s{double(sceneContext.ambient.red), double(sceneContext.ambient.green), double(sceneContext.ambient.blue)} / 255);
        float places[mostLights][4] = {}, colours[mostLights][3] = {};
        int count = 0;
        for (const auto& [handle, light] : sceneContext.lights) {
            if (count == mostLights) break;
            const DxPoint_s place = light.kind == 1 ? light.position - centre : light.direction;
            const float p[] = {float(place.x), float(place.y), float(place.z), float(light.kind == 1)};
            const float c[] = {light.colour.red / 255.0f, light.colour.green / 255.0f, light.colour.blue / 255.0f};
            std::ranges::copy(p, places[count]);
            std::ranges::copy(c, colours[count++]);
        }
        glUniform4fv(at("light"), mostLights, places[0]);
        glUniform3fv(at("lightColour"), mostLights, colours[0]);
        glUniform1i(at("lightCount"), count);
    }

    std::vector<Batch_s*> visibleBatches(LayerContent_s& content) const {  // far ones first
        std::vector<std::pair<double, Batch_s*>> found;
        for (const auto& [cube, batches] : content.cubes)
            for (const auto& batch : batches) {
                const DxPoint_s middle = (batch->box.min + batch->box.max) / 2;
                DxPoint_s right, up;
                const double radius = Length(batch->box.max - batch->box.min) / 2,
                             depth = Dot(middle - projector.position, projector.direction);
                projector.Step(middle, &right, &up);
                const DxPoint_s screen = projector.ToScreen(middle);
                const double pixels = radius / std::max(Length(right), 1e-12);
                // Near the eye of a perspective the estimate does not hold.
                const bool isNear = projector.isPerspective && depth < 3 * radius;
                if (isNear ? depth > -radius
                           : screen.x + pixels > projector.left && screen.x - pixels < projector.left + projector.width &&
                                 screen.y + pixels > projector.top && screen.y - pixels < projector.top + projector.height)
                    found.emplace_back(-depth, batch.get());
            }
        std::ranges::sort(found);
        std::vector<Batch_s*> sorted;
        for (const auto& [depth, batch] : found) sorted.push_back(batch);
        return sorted;
    }

    void faces(Layer_c& layer, bool transparent) {
        if (edgesOnly) return;
        LayerContent_s& content = contentOf(engine, layer);
        const Table_s& table = tableOf(content, layer, sceneContext);
        const auto isTransparent = [&](int object) {
            const DxColour_s* look = &table.content[size_t(object) * texels];
            return look[2].red && look[0].alpha >= unseen && look[0].alpha < 254;
        };
        for (Batch_s* batch : visibleBatches(content)) {
            std::vector<std::pair<double, const Range_s*>> sorted;
            if (transparent) {
                for (const Range_s& range : batch->ranges)
                    if (isTransparent(range.object))
                        sorted.emplace_back(-Dot(range.centre - projector.position, projector.direction), &range);
                if (sorted.empty()) continue;
                std::ranges::sort(sorted);
            }
            setUniforms(engine.faces, batch->centre);
            glUniform1i(glGetUniformLocation(engine.faces, "transparent"), transparent);
            glBindTexture(GL_TEXTURE_BUFFER, table.texture);
            glBindVertexArray(batch->arrays[0]);
            if (!transparent) glDrawElements(GL_TRIANGLES, batch->indexCount, GL_UNSIGNED_INT, nullptr);
            for (const auto& [depth, range] : sorted)
                glDrawElements(GL_TRIANGLES, GLsizei(range->count), GL_UNSIGNED_INT,
                               reinterpret_cast<const void*>(range->first * sizeof(uint32_t)));
        }
    }

    void linesOf(Layer_c& layer) {
        LayerContent_s& content = contentOf(engine, layer);
        const Table_s& table = tableOf(content, layer, sceneContext);
        for (Batch_s* batch : visibleBatches(content)) {
            if (!batch->lineVertexCount) continue;
            setUniforms(engine.lines, batch->centre);
            glBindTexture(GL_TEXTURE_BUFFER, table.texture);
            glBindVertexArray(batch->arrays[1]);
            for (const int width : {1, 2, 4, 8}) {
                if (!table.widths[width]) continue;
                glUniform1f(glGetUniformLocation(engine.lines, "width"), float(width));
                glLineWidth(float(width));
                glDrawArrays(GL_LINES, 0, batch->lineVertexCount);
            }
        }
    }

    GLuint textureOf(int handle) {
        const auto found = context.textures.find(handle);
        if (found == context.textures.end()) return 0;
        Texture_s& t = found->second;
        if (!t.gpu) {
            glGenTextures(1, &t.gpu);
            glBindTexture(GL_TEXTURE_2D, t.gpu);
            const int width = ras_getwidth(t.raster), height = ras_getheight(t.raster);
            const GLenum format = ras_stride(t.raster) == width * 4 ? GL_RGBA : GL_RGB;
            glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, format, GL_UNSIGNED_BYTE, ras_pixels(t.raster));
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        }
        glBindTexture(GL_TEXTURE_2D, t.gpu);
        const GLint wrap = t.mode == 2 ? GL_CLAMP_TO_EDGE : GL_REPEAT;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        return t.gpu;
    }

    // Library objects and symbols, few and often moved: placed here, point by point.
    void things(Layer_c& layer) {
        const Pixels_s pixels{[this](DxPoint_s at, DxPoint_s* right, DxPoint_s* up) {
            projector.Step(at, right, up);
            return Length(*right) > 0;
        }};
        const Volume_s cut{sceneContext.clipPlanes};
        for (const int object : layer.All()) {
            const int index = sceneContext.VisibleIndex(layer, object);
            const Item_s item = index ? layer.Get(object, pixels) : Item_s{};
            if (!item.geometry || !cut.Touches(item.box)) continue;
            const Look_s look = lookIn(sceneContext, layer, object, index);
            if (look.a.alpha < unseen) continue;
            const Geometry_c& g = *item.geometry;
            const DxPoint_s centre = (item.box.min + item.box.max) / 2;
            if (!g.triangles.empty()) begin(g.uv.empty() ? 0 : textureOf(look.texture), 0);
            for (size_t i = 0; i < g.triangles.size(); ++i) {
                const uint32_t corner = g.triangles[i];
                add(item.place(g.Corner(i)), centre, look.a, g.uv.empty() ? 0 : g.uv[2 * corner], g.uv.empty() ? 0 : g.uv[2 * corner + 1]);
            }
            for (const Line_s& l : g.lines) {
                begin(0, look.mode);
                add(item.place(g.Point(l.a)), centre, look.a);
                add(item.place(g.Point(l.b)), centre, look.a);
            }
        }
    }

    Engine_c& engine;
    Context_s& context;
    SceneContext_c& sceneContext;
    const Camera_s& camera;
    const Projector_c& projector;
    const double near, far;
    const DxColour_s ground;
    const bool edgesOnly;
    std::vector<FlatVertex_s> vertices;
    std::vector<Run_s> runs;
    DxPoint_s matrixCentre{1e99, 0, 0};
    float matrix[16];
};

// The grid of colours, stretched over the view.
void drawBackground(Engine_c& engine, const Renderer_c::Settings_s& settings) {
    GLuint texture, array;
    glGenTextures(1, &texture);
    glGenVertexArrays(1, &array);
    glBindTexture(GL_TEXTURE_2D, texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, settings.width, settings.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, settings.rgba.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    const float u = 0.5f / float(settings.width), v = 0.5f / float(settings.height);  // from the middle of the outermost colours
    const DxColour_s white{255, 255, 255, 255};
    const std::vector<FlatVertex_s> corners{
        {-1, -1, 0, 1, u, 1 - v, white}, {1, -1, 0, 1, 1 - u, 1 - v, white}, {-1, 1, 0, 1, u, v, white}, {1, 1, 0, 1, 1 - u, v, white}};
    GLuint buffer;
    glGenBuffers(1, &buffer);
    glBindVertexArray(array);
    upload(GL_ARRAY_BUFFER, buffer, corners);
    attribute(0, 4, GL_FLOAT, true, sizeof(FlatVertex_s), 0);
    attribute(1, 2, GL_FLOAT, true, sizeof(FlatVertex_s), offsetof(FlatVertex_s, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, false, sizeof(FlatVertex_s), offsetof(FlatVertex_s, colour));
    glUseProgram(engine.flat);
    glUniform1i(glGetUniformLocation(engine.flat, "textured"), 1);
    glDisable(GL_DEPTH_TEST);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    glDeleteBuffers(1, &buffer);
    glDeleteVertexArrays(1, &array);
    glDeleteTextures(1, &texture);
}

DxColour_s meanOf(const std::vector<unsigned char>& rgba) {
    int sum[3] = {};
    for (size_t i = 0; i < rgba.size(); ++i)
        if (i % 4 < 3) sum[i % 4] += rgba[i];
    const int count = int(rgba.size() / 4);
    return {uint8_t(sum[0] / count), uint8_t(sum[1] / count), uint8_t(sum[2] / count), 255};
}

}  // namespace

bool RenderWindow(Window_c& window, int width, int height, unsigned char* rgb) {
    Context_s& context = window.context;
    Engine_c* engine = Engine_c::Open();
    if (!engine) return false;
    if (!std::exchange(isOpen, true)) std::atexit([] { isOpen = false; });  // the system stops the kit after the driver has ended
    Renderer_c* renderer = context.Renderer(window.device, window.renderer);
    static const Renderer_c::Settings_s none;
    const Renderer_c::Settings_s& settings = renderer ? renderer->settings : none;
    if (renderer) renderer->frame.width = width, renderer->frame.height = height;

    engine->Prepare(settings.smooth ? engine->smooth : engine->plain, width, height, settings.smooth ? 4 : 0);
    glViewport(0, 0, width, height);
    glClearDepth(1);
    glClear(GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
    drawBackground(*engine, settings);
    const DxColour_s ground = meanOf(settings.rgba);

    // The picture may have another size than the view: it shows the same.
    const View_c* view = context.views.Get(window.view);
    const double enlarged = view ? double(width) / view->width : 1;
    for (const auto& [handle, kept] : window.cameras) {
        Camera_s camera = kept;
        const int scene = handle ? camera.scene : window.scene, sceneContext = handle ? camera.sceneContext : window.sceneContext;
        SceneContext_c* shown = context.SceneContext(scene, sceneContext);
        if (!shown) continue;
        const Projector_c inView = window.ProjectorOf(handle);
        camera.scale /= enlarged;
        const bool isWhole = !camera.viewport[2];
        const int w = isWhole ? width : int(inView.width * enlarged), h = isWhole ? height : int(inView.height * enlarged);
        const int left = int(inView.left * enlarged), top = isWhole          ? 0
                                                            : inView.top < 0 ? 0
                                                                             : height - int((view->height - inView.top) * enlarged);
        const Projector_c projector(camera, left, top, w, h);
        glViewport(left, height - top - h, w, h);
        if (handle) {  // drawn over the others
            glEnable(GL_SCISSOR_TEST);
            glScissor(left, height - top - h, w, h);
            glClear(GL_DEPTH_BUFFER_BIT);
            glDisable(GL_SCISSOR_TEST);
        }
        Painter_c painter(*engine, context, *shown, camera, projector, window.DepthRange(camera, scene, sceneContext), ground,
                          settings.switches[0]);
        painter.Draw(context.scenes.Get(scene)->layers);

        Interactor_c* interactor = handle ? nullptr : context.interactors.Get(window.interactor);
        if (!interactor || interactor->window != window.handle) continue;
        glDisable(GL_DEPTH_TEST);
        const bool isDark = ground.red + ground.green + ground.blue < 384;
        const DxColour_s ink = isDark ? DxColour_s{255, 255, 255, 255} : DxColour_s{0, 0, 0, 255};
        for (size_t i = 1; i < interactor->guideLines.size(); i += 2)
            painter.Line(interactor->guideLines[i - 1], interactor->guideLines[i], ink, interactor->cursorWidth);
        if (interactor->HasRubberBand()) {
            const DxRectangle_s band = interactor->RubberBand(window.view);
            const auto onScreen = [&](double x, double y) {  // a point of the model that lies there
                DxPoint_s on, direction;
                projector.ToWorld(x * enlarged, y * enlarged, &on, &direction);
                const auto [near, far] = window.DepthRange(camera, scene, sceneContext);
                return on + direction * (near + (far - near) / 2 - Dot(on - projector.position, projector.direction)) /
                                Dot(direction, projector.direction);
            };
            const DxPoint_s corners[]{onScreen(band.left, band.top), onScreen(band.right, band.top), onScreen(band.right, band.bottom),
                                      onScreen(band.left, band.bottom)};
            for (int i = 0; i < 4; ++i) painter.Line(corners[i], corners[(i + 1) % 4], ink, 1);
        }
        painter.Flush();
    }

    if (settings.smooth) {
        engine->Prepare(engine->plain, width, height, 0);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, engine->smooth.buffer);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, engine->plain.buffer);
    }
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    std::vector<unsigned char> upsideDown(size_t(width) * height * 3);
    glReadPixels(0, 0, width, height, GL_RGB, GL_UNSIGNED_BYTE, upsideDown.data());
    const size_t row = size_t(width) * 3;
    for (int y = 0; y < height; ++y) std::memcpy(rgb + y * row, &upsideDown[(height - 1 - y) * row], row);
    return glGetError() == GL_NO_ERROR;
}

void ForgetLayer(Layer_c* layer) {
    if (!isOpen) return;
    if (Engine_c* engine = Engine_c::Open()) engine->layers.erase(layer);
}

void ForgetTexture(unsigned gpu) {
    if (isOpen && Engine_c::Open()) glDeleteTextures(1, &gpu);
}

}  // namespace lumora
