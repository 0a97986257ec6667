/*
 * Draws triangles, lines and a background with OpenGL into buffers of its own, without a window,
 * and copies the colours back as RGB. Open prepares the one canvas for a picture, Limit chooses
 * the rectangle, and Background fills it. Look then sets the matrix, clip planes and fog, which
 * Begin needs to set up a pass; Triangles and Lines draw in that pass, and Read fetches the
 * result. OpenGL keeps its state between these calls, so their order matters.
 */
#include "lumora/canvas.h"

#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include "pixela/raster.h"

namespace lumora {

namespace {

// Positions are in the camera's system, with z as the depth. The fog can therefore use z directly,
// and Look has to turn the clip planes into the same system. The value of nearer is multiplied by
// w so that after the division the shift is the same at every depth.
const char* const vertexSource = R"(#version 330 core
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 paint;
layout(location = 2) in vec2 uv;
uniform mat4 matrix;
uniform vec4 clip[6];
uniform float nearer;
out float gl_ClipDistance[6];
out vec4 colour;
out vec3 on;   // the texture, and the depth
void main() {
    gl_Position = matrix * vec4(position, 1);
    gl_Position.z -= nearer * gl_Position.w;
    for (int i = 0; i < 6; ++i) gl_ClipDistance[i] = dot(clip[i], vec4(position, 1));
    colour = paint, on = vec3(uv, position.z);
}
)";

// Nearly transparent texels are discarded, or they would still write their depth and hide what is
// drawn behind them later. Only level 0 is read, as no smaller levels are made. Fog that begins at
// 10 and is 20 deep covers half at depth 20 with strength 1.
const char* const fragmentSource = R"(#version 330 core
in vec4 colour;
in vec3 on;
uniform sampler2D picture;
uniform bool textured;
uniform vec3 fog, fogColour;   // where it begins, 1 / its depth, its strength
out vec4 result;
void main() {
    result = colour;
    if (textured) {
        result *= textureLod(picture, on.xy, 0);
        if (result.a < 0.02) discard;
    }
    result.rgb = mix(result.rgb, fogColour, fog.z * clamp((on.z - fog.x) * fog.y, 0, 1));
}
)";

// Textures are deleted with the next picture: the kit may be stopped when the driver has ended already.
std::vector<GLuint>& forgotten = *new std::vector<GLuint>;

// A shader that does not compile also makes the linking fail, so the one test at the end is
// enough; 0 means failure. Deleting an attached shader only marks it, and it lives on until the
// program lets go of it.
GLuint makeProgram() {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, source] : {std::pair{GL_VERTEX_SHADER, vertexSource}, {GL_FRAGMENT_SHADER, fragmentSource}}) {
        const GLuint shader = glCreateShader(GLenum(kind));
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    GLint good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    return good ? program : 0;
}

// The array and both buffers stay bound from here on, so the layout is given once and upload has
// only to fill the bound buffers.
void makeBuffers() {
    GLuint array, buffers[2];
    glGenVertexArrays(1, &array);
    glGenBuffers(2, buffers);
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    const auto attribute = [](GLuint number, int size, GLenum type, size_t offset) {
        glEnableVertexAttribArray(number);
        // Whatever is not a float is normalised: a colour byte of 255 reaches the shader as 1.
        glVertexAttribPointer(number, size, type, type != GL_FLOAT, sizeof(Paint_s), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, offsetof(Paint_s, x));
    attribute(1, 4, GL_UNSIGNED_BYTE, offsetof(Paint_s, colour));
    attribute(2, 2, GL_FLOAT, offsetof(Paint_s, u));
}

void upload(GLenum target, const auto& content) {
    glBufferData(target, GLsizeiptr(content.size() * sizeof content[0]), content.data(), GL_STREAM_DRAW);
}

void setImage(int width, int height, GLenum format, const void* pixels) {
    // Rows of three-byte pixels need not end on a multiple of four: 5 pixels take 15 bytes, and
    // the default alignment would read 16.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, format, GL_UNSIGNED_BYTE, pixels);
    // The default filter expects smaller levels of the image; without them the texture would count
    // as incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
}

void setWrap(GLint wrap) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

// The raster is uploaded at the first use only, so later changes to its pixels do not show. The
// wrapping is set each time, because the mode may have changed.
void bindTexture(Texture_s& t) {
    const bool isNew = !t.gpu;
    if (isNew) glGenTextures(1, &t.gpu);
    glBindTexture(GL_TEXTURE_2D, t.gpu);
    const int width = ras_getwidth(t.raster);
    // The stride tells the format: at width 5, 20 bytes a row mean RGBA and anything else is taken
    // as RGB.
    if (isNew) setImage(width, ras_getheight(t.raster), ras_stride(t.raster) == width * 4 ? GL_RGBA : GL_RGB, ras_pixels(t.raster));
    setWrap(t.mode == 2 ? GL_CLAMP_TO_EDGE : GL_REPEAT);
}

void setEnabled(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

}  // namespace

// Calls no OpenGL function, so it needs no current context; Open deletes what has gathered.
void ForgetTexture(unsigned gpu) { forgotten.push_back(gpu); }

Canvas_c::Canvas_c() {
    // Each early return leaves program at 0, by which Open knows that there is nothing to draw
    // with.
    if (!epoxy_has_egl() || !epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")) return;
    display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API)) return;
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 3, EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    if (!eglChooseConfig(display, wanted, &config, 1, &count) || count < 1) return;
    context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    // The context must be current before any OpenGL call, the making of the program included.
    if (!use() || !(program = makeProgram())) return;
    glUseProgram(program);
    makeBuffers();
    glGenTextures(1, &ground);
    glEnable(GL_SCISSOR_TEST);
    // Less or equal, so that a later pass over the same faces is not rejected at equal depth.
    glDepthFunc(GL_LEQUAL);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    // Filled triangles go back a little and lines do not, so edges drawn on a face are not
    // swallowed by it.
    glPolygonOffset(1, 1);
}

bool Canvas_c::use() const { return context != EGL_NO_CONTEXT && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context); }

int Canvas_c::uniform(const char* name) const { return glGetUniformLocation(program, name); }

bool Canvas_c::bind(Frame_s& f, int samples) const {
    if (!f.buffer) {
        glGenFramebuffers(1, &f.buffer);
        glGenRenderbuffers(1, &f.colour);
        glGenRenderbuffers(1, &f.depth);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, f.buffer);
    // Storage is renewed only when the size changes. A different number of samples alone would go
    // unnoticed, so each frame must be bound with the same number every time.
    if (f.width != width || f.height != height) {
        const auto attach = [&](GLenum place, GLuint buffer, GLenum format) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        attach(GL_COLOR_ATTACHMENT0, f.colour, GL_RGBA8);
        attach(GL_DEPTH_ATTACHMENT, f.depth, GL_DEPTH_COMPONENT32F);
    }
    const bool good = glGetError() == GL_NO_ERROR && glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    // After a failure the width is 0, which matches no real picture, so the next call tries to
    // make the storage again.
    f.width = good ? width : 0;
    f.height = height;
    return good;
}

// There is one canvas for all callers, so a picture must be read before the next one is opened.
// Null means that OpenGL is not to be had or that the buffers could not be made.
Canvas_c* Canvas_c::Open(int width, int height, bool smooth) {
    static Canvas_c canvas;
    if (!canvas.program || !canvas.use()) return nullptr;
    glDeleteTextures(GLsizei(forgotten.size()), forgotten.data());
    forgotten.clear();
    canvas.width = width;
    canvas.height = height;
    canvas.isSmooth = smooth;
    glViewport(0, 0, width, height);
    // The order decides where drawing goes: the frame bound last receives it, which is the
    // multisampled one for a smooth picture.
    return canvas.bind(canvas.plain, 0) && (!smooth || canvas.bind(canvas.multisampled, 4)) ? &canvas : nullptr;
}

// OpenGL counts rows from below: in a picture 600 high, a rectangle from 100 to 300 begins at 600
// - 300 = 300.
void Canvas_c::Limit(const DxRectangle_s& r) { glScissor(r.left, height - r.bottom, r.right - r.left, r.bottom - r.top); }

void Canvas_c::Background(const Renderer_c::Settings_s& settings, const DxRectangle_s& over) {
    // From the middle of the outermost colours.
    const auto along = [](int pixel, int from, int to, int colours) {
        // With 2 colours over pixels 0 to 100, pixel 0 gives 0.25 and pixel 100 gives 0.75, the
        // middles of the two texels. The filter thus shows the pure first and last colour at the
        // edges. The rectangle must not be empty, as its size is the divisor.
        return float((0.5 + (colours - 1.0) * (pixel - from) / (to - from)) / colours);
    };
    // Computed for the edges of the whole picture, because the two triangles cover all of it; the
    // scissor cuts them to the rectangle.
    const float left = along(0, over.left, over.right, settings.width), right = along(width, over.left, over.right, settings.width);
    const float top = along(0, over.top, over.bottom, settings.height), bottom = along(height, over.top, over.bottom, settings.height);
    const DxColour_s white{255, 255, 255, 255};
    const float unchanged[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    // Begin switches the clip planes and the fog off, but blending on and the depth test too, so
    // these two are disabled after it.
    Begin(Plain);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    glUniformMatrix4fv(uniform("matrix"), 1, GL_FALSE, unchanged);
    glUniform1i(uniform("textured"), 1);
    glBindTexture(GL_TEXTURE_2D, ground);
    setImage(settings.width, settings.height, GL_RGBA, settings.rgba.data());
    setWrap(GL_CLAMP_TO_EDGE);
    upload(GL_ARRAY_BUFFER, std::vector<Paint_s>{{-1, -1, 0, white, left, bottom},
                                                 {1, -1, 0, white, right, bottom},
                                                 {-1, 1, 0, white, left, top},
                                                 {1, 1, 0, white, right, top}});
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

// Takes at most six clip planes, which is all that the array and the shader have room for.
void Canvas_c::Look(const Projector_c& projector, double near, double far, const std::vector<DxPlane_s>& clipPlanes, const Fog_s& f) {
    float matrix[16], planes[6][4] = {};
    projector.Matrix(width, height, near, far, matrix);
    glUniformMatrix4fv(uniform("matrix"), 1, GL_FALSE, matrix);
    planeCount = 0;
    for (const DxPlane_s& q : clipPlanes) {
        const DxPoint_s n = projector.Turned({q.a, q.b, q.c});
        constexpr double allowance = 0.0005;  // metres: what lies in the plane is seen as a whole, not where rounding lets it
        // The camera is the origin of its own system, so the plane's value at the camera's
        // position serves as the fourth number.
        std::ranges::copy(std::array{float(n.x), float(n.y), float(n.z), float(Side(q, projector.position) + allowance)},
                          planes[planeCount++]);
    }
    glUniform4fv(uniform("clip"), 6, planes[0]);
    fog = f;
    glUniform3f(uniform("fogColour"), fog.colour.red / 255.0f, fog.colour.green / 255.0f, fog.colour.blue / 255.0f);
    // A transparent pass leaves depth writing off, and glClear would then do nothing. The clearing
    // also keeps to the scissor, so depths outside the current rectangle stay.
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
}

void Canvas_c::Begin(Pass_e pass) {
    // Front is a plain pass without the depth test; what it draws lies over everything before it.
    setEnabled(GL_DEPTH_TEST, pass != Front);
    if (pass == Front) pass = Plain;
    glEnable(GL_BLEND);
    // Transparent faces are tested against the depths but leave none, so they do not hide one
    // another.
    glDepthMask(pass != Transparent);
    setEnabled(GL_POLYGON_OFFSET_FILL, pass != Plain);
    for (int i = 0; i < 6; ++i) setEnabled(GLenum(GL_CLIP_DISTANCE0 + i), pass != Plain && i < planeCount);
    // The software renderer cuts by all that the shader computes when no plane is enabled. No cut pass follows before the next Look.
    if (const float none[6][4] = {}; pass == Plain) glUniform4fv(uniform("clip"), 6, none[0]);
    glUniform1f(uniform("nearer"), pass == Highlighted ? 1e-5f : 0);
    // The lower bound keeps the division from failing when the fog starts and ends at the same
    // depth. A start of 10 and an end of 30 give 0.05. Plain passes get a strength of 0 and so no
    // fog.
    glUniform3f(uniform("fog"), float(fog.start), float(1 / std::max(fog.end - fog.start, 1e-6)), pass == Plain ? 0 : float(fog.strength));
}

void Canvas_c::Triangles(const std::vector<Paint_s>& vertices, const std::vector<uint32_t>& corners, Texture_s* texture) {
    if (corners.empty()) return;
    if (texture) bindTexture(*texture);
    glUniform1i(uniform("textured"), texture != nullptr);
    upload(GL_ARRAY_BUFFER, vertices);
    upload(GL_ELEMENT_ARRAY_BUFFER, corners);
    // The corners are indices into the vertices, three to a triangle; the null pointer is an
    // offset into the bound index buffer.
    glDrawElements(GL_TRIANGLES, GLsizei(corners.size()), GL_UNSIGNED_INT, nullptr);
}

void Canvas_c::Lines(const std::vector<Paint_s>& ends, int lineWidth) {
    if (ends.empty()) return;
    glUniform1i(uniform("textured"), 0);
    glLineWidth(float(lineWidth));
    upload(GL_ARRAY_BUFFER, ends);
    glDrawArrays(GL_LINES, 0, GLsizei(ends.size()));
}

bool Canvas_c::Read(const DxRectangle_s& r, unsigned char* rgb) {
    if (isSmooth) {
        // A multisampled frame cannot be read directly, so it is first resolved into the plain
        // one. The copying obeys the scissor, which limits the work to this rectangle and stays
        // set afterwards.
        Limit(r);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, plain.buffer);
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, plain.buffer);
    }
    const int columns = r.right - r.left, rows = r.bottom - r.top;
    std::vector<DxColour_s> upsideDown(size_t(columns) * rows);
    // Four bytes a pixel, although alpha is not wanted: such rows fit the default alignment for
    // reading and arrive without gaps.
    glReadPixels(r.left, height - r.bottom, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.data());
    const DxColour_s* from = upsideDown.data();
    // The lowest row arrives first, so rows are filled from the bottom up. The target is a whole
    // picture of width * 3 bytes a row, of which only the rectangle is written.
    for (int y = r.bottom - 1; y >= r.top; --y) {
        unsigned char* to = rgb + (size_t(y) * width + r.left) * 3;
        for (int x = 0; x < columns; ++x, ++from) {
            *to++ = from->red;
            *to++ = from->green;
            *to++ = from->blue;
        }
    }
    // Later drawing must go to the multisampled frame again.
    if (isSmooth) glBindFramebuffer(GL_FRAMEBUFFER, multisampled.buffer);
    return glGetError() == GL_NO_ERROR;
}

}  // namespace lumora
