// Shows the model of the page. It stands beside it as "<file>.js", which calls publishedModel(); so the page works from a disk, too.
"use strict";

const $ = id => document.getElementById(id), canvas = $("view"), tooltip = $("tooltip");
const tell = text => { $("message").textContent = text; };

// The colours of the program's views, by class
const colours = { 1: [0.6, 0.6, 0.6], 2: [0.9, 0.2, 0.2], 3: [0.3, 0.8, 0.3], 4: [0.2, 0.4, 0.9], 5: [0.1, 0.7, 0.8], 6: [0.9, 0.85, 0.2],
                  7: [0.85, 0.2, 0.85], 8: [0.45, 0.45, 0.45], 9: [0.7, 0.25, 0.35], 10: [0.45, 0.7, 0.25], 11: [0.25, 0.6, 0.7],
                  12: [0.8, 0.45, 0.9], 13: [0.9, 0.45, 0.1], 14: [0.25, 0.45, 0.8], 999: [0.3, 0.3, 0.35] };

const shaders = [`
  attribute vec3 position, normal, colour; uniform mat4 view; uniform vec3 light; uniform float lit, nearer; varying vec3 shade;
  void main() {
    gl_Position = view * vec4(position, 1.0);
    gl_Position.z += nearer;
    shade = colour * mix(1.0, 0.55 + 0.45 * abs(dot(normal, light)), lit);
  }`, `
  precision mediump float; varying vec3 shade; uniform vec4 mark;
  void main() { gl_FragColor = vec4(mix(shade, mark.rgb, mark.a), 1.0); }`];

let gl, program, objects = [], radius = 1, pending = false, hovered = null;
const buffers = {}, camera = { target: [0, 0, 0], turn: -0.9, tilt: 0.45, distance: 1 };

function build(shapes) {
  const box = [[Infinity, Infinity, Infinity], [-Infinity, -Infinity, -Infinity]], pieces = [];
  const grow = (b, p) => p.forEach((c, i) => { b[0][i] = Math.min(b[0][i], c); b[1][i] = Math.max(b[1][i], c); });
  let triangleCount = 0, lineCount = 0;
  for (const shape of shapes) {
    const own = [[Infinity, Infinity, Infinity], [-Infinity, -Infinity, -Infinity]];
    const faces = shape.faces.map(face => [face.normal, triangles(face)]);
    const count = faces.reduce((sum, [, points]) => sum + points.length, 0);
    if (!count) continue;
    for (const [, points] of faces) for (const p of points) grow(own, p);
    own.forEach(p => grow(box, p));
    pieces.push({ shape, faces, box: own, first: triangleCount, count, firstLine: lineCount, lineCount: shape.lines.length * 2 });
    triangleCount += count, lineCount += shape.lines.length * 2;
  }
  if (!pieces.length) throw new Error("it has no parts");
  const middle = V.mul(V.add(...box), 0.5);
  radius = Math.hypot(...V.sub(box[1], box[0])) / 2;

  const stride = 20, pack = count => { const data = new ArrayBuffer(count * stride); return { data, f: new Float32Array(data), b: new Int8Array(data), c: new Uint8Array(data), n: 0 }; };
  const put = (to, p, normal, colour) => {
    p.forEach((c, i) => { to.f[to.n * 5 + i] = c - middle[i]; });
    normal.forEach((c, i) => { to.b[to.n * stride + 12 + i] = Math.round(c * 127); });
    colour.forEach((c, i) => { to.c[to.n * stride + 16 + i] = Math.round(c * 255); });
    ++to.n;
  };
  const faces = pack(triangleCount), lines = pack(lineCount);
  objects = pieces.map(({ shape, faces: own, box: b, ...range }) => {
    const colour = colours[shape.colour] || colours[1];
    for (const [normal, points] of own) for (const p of points) put(faces, p, normal, colour);
    for (const edge of shape.lines) for (const p of edge) put(lines, p, [0, 0, 1], V.mul(colour, 0.35));
    return { ...range, tooltip: shape.tooltip, box: b.map(p => V.sub(p, middle)) };
  });
  buffers.points = faces.f;
  for (const [name, { data }] of [["faces", faces], ["lines", lines]]) {
    buffers[name] = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, buffers[name]);
    gl.bufferData(gl.ARRAY_BUFFER, data, gl.STATIC_DRAW);
  }
  buffers.lineCount = lineCount, buffers.count = triangleCount;
}

// ---- The camera

const opening = Math.tan(0.35);  // of half the height

function axes() {
  const { turn, tilt } = camera, back = [Math.cos(tilt) * Math.cos(turn), Math.cos(tilt) * Math.sin(turn), Math.sin(tilt)];
  const right = [-Math.sin(turn), Math.cos(turn), 0];
  return { back, right, up: V.cross(back, right) };
}

function look(target = [0, 0, 0], size = radius) {
  const narrow = Math.min(1, canvas.clientWidth / canvas.clientHeight);
  Object.assign(camera, { target, distance: Math.max(size, 1) / Math.sin(0.35) / narrow });
  redraw();
}

function redraw() {
  if (!pending) pending = true, requestAnimationFrame(draw);
}

function draw() {
  pending = false;
  const scale = window.devicePixelRatio || 1, width = Math.round(canvas.clientWidth * scale), height = Math.round(canvas.clientHeight * scale);
  if (canvas.width != width || canvas.height != height) canvas.width = width, canvas.height = height;
  gl.viewport(0, 0, width, height);
  gl.clearColor(0.91, 0.93, 0.96, 1);
  gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
  if (!buffers.faces) return;

  const { back, right, up } = axes(), eye = V.add(camera.target, V.mul(back, camera.distance));
  const far = camera.distance + Math.hypot(...camera.target) + radius * 1.1, near = Math.max(far / 5000, camera.distance - Math.hypot(...camera.target) - radius * 1.1);
  const x = height / width / opening, y = 1 / opening, a = (far + near) / (near - far), b = 2 * far * near / (near - far);
  const rows = [right.map(c => c * x), up.map(c => c * y), back.map(c => c * a), back.map(c => -c)];
  const move = [-V.dot(right, eye) * x, -V.dot(up, eye) * y, -V.dot(back, eye) * a + b, V.dot(back, eye)];
  gl.uniformMatrix4fv(program.view, false, [0, 1, 2].flatMap(i => rows.map(row => row[i])).concat(move));
  gl.uniform3fv(program.light, V.unit(V.add(V.add(back, V.mul(up, 0.6)), V.mul(right, 0.3))));

  const show = (name, kind, first, count, lit, mark) => {
    gl.bindBuffer(gl.ARRAY_BUFFER, buffers[name]);
    gl.vertexAttribPointer(program.position, 3, gl.FLOAT, false, 20, 0);
    gl.vertexAttribPointer(program.normal, 3, gl.BYTE, true, 20, 12);
    gl.vertexAttribPointer(program.colour, 3, gl.UNSIGNED_BYTE, true, 20, 16);
    gl.uniform1f(program.lit, lit), gl.uniform1f(program.nearer, lit ? 0 : b * 0.0007), gl.uniform4fv(program.mark, mark);
    gl.drawArrays(kind, first, count);
  };
  show("faces", gl.TRIANGLES, 0, buffers.count, 1, [0, 0, 0, 0]);
  if (hovered) show("faces", gl.TRIANGLES, hovered.first, hovered.count, 1, [1, 0.75, 0.1, 0.55]);
  show("lines", gl.LINES, 0, buffers.lineCount, 0, [0, 0, 0, 0]);
}

// ---- The part under the pointer

function objectAt(px, py) {
  const { back, right, up } = axes(), eye = V.add(camera.target, V.mul(back, camera.distance));
  const x = (2 * px / canvas.clientWidth - 1) * opening * canvas.clientWidth / canvas.clientHeight, y = (1 - 2 * py / canvas.clientHeight) * opening;
  const ray = V.unit(V.sub(V.add(V.mul(right, x), V.mul(up, y)), back)), points = buffers.points;
  let nearest = Infinity, found = null;
  for (const object of objects) {
    let from = 0, to = nearest;
    for (let i = 0; i < 3; ++i) {
      const a = (object.box[0][i] - eye[i]) / ray[i], b = (object.box[1][i] - eye[i]) / ray[i];
      if (ray[i]) from = Math.max(from, Math.min(a, b)), to = Math.min(to, Math.max(a, b));
      else if (eye[i] < object.box[0][i] || eye[i] > object.box[1][i]) to = -1;
    }
    if (from > to) continue;
    const corner = n => [points[n * 5], points[n * 5 + 1], points[n * 5 + 2]];
    for (let n = object.first; n < object.first + object.count; n += 3) {
      const a = corner(n), ab = V.sub(corner(n + 1), a), ac = V.sub(corner(n + 2), a), h = V.cross(ray, ac), d = V.dot(ab, h);
      if (Math.abs(d) < 1e-9) continue;
      const s = V.sub(eye, a), u = V.dot(s, h) / d, q = V.cross(s, ab), v = V.dot(ray, q) / d, t = V.dot(ac, q) / d;
      if (u >= 0 && v >= 0 && u + v <= 1 && t > 0 && t < nearest) nearest = t, found = object;
    }
  }
  return found;
}

function hover(event) {
  const place = canvas.getBoundingClientRect(), px = event.clientX - place.left, py = event.clientY - place.top, object = objectAt(px, py);
  if (object != hovered) hovered = object, redraw();
  tooltip.hidden = !object || !object.tooltip;
  if (tooltip.hidden) return;
  tooltip.textContent = object.tooltip;
  tooltip.style.left = Math.min(px + 14, canvas.clientWidth - tooltip.offsetWidth - 4) + "px";
  tooltip.style.top = Math.min(py + 14, canvas.clientHeight - tooltip.offsetHeight - 4) + "px";
}

// ---- The user

function listen() {
  let isWaiting = false;
  canvas.addEventListener("pointerdown", event => { canvas.setPointerCapture(event.pointerId); tooltip.hidden = true; });
  canvas.addEventListener("pointermove", event => {
    if (!event.buttons) {
      if (!isWaiting) isWaiting = true, requestAnimationFrame(() => { isWaiting = false; hover(event); });
      return;
    }
    if (event.buttons == 1 && !event.shiftKey) {
      camera.turn -= event.movementX * 0.008;
      camera.tilt = Math.max(-1.57, Math.min(1.57, camera.tilt + event.movementY * 0.008));
    } else {
      const { right, up } = axes(), step = 2 * opening * camera.distance / canvas.clientHeight;
      camera.target = V.add(camera.target, V.add(V.mul(right, -event.movementX * step), V.mul(up, event.movementY * step)));
    }
    redraw();
  });
  canvas.addEventListener("pointerleave", () => { hovered = null; tooltip.hidden = true; redraw(); });
  canvas.addEventListener("contextmenu", event => event.preventDefault());
  canvas.addEventListener("wheel", event => {
    event.preventDefault();
    const factor = Math.exp(Math.sign(event.deltaY) * 0.15), place = canvas.getBoundingClientRect(), { right, up } = axes();
    const step = 2 * opening * camera.distance / canvas.clientHeight * (1 - factor);  // what is under the pointer stays there
    const x = event.clientX - place.left - canvas.clientWidth / 2, y = event.clientY - place.top - canvas.clientHeight / 2;
    camera.target = V.add(camera.target, V.add(V.mul(right, x * step), V.mul(up, -y * step)));
    camera.distance *= factor;
    redraw();
  }, { passive: false });
  canvas.addEventListener("dblclick", event => {
    const place = canvas.getBoundingClientRect(), object = objectAt(event.clientX - place.left, event.clientY - place.top);
    if (object) look(V.mul(V.add(...object.box), 0.5), Math.hypot(...V.sub(object.box[1], object.box[0])) / 2);
  });
  for (const [id, turn, tilt] of [["home", -0.9, 0.45], ["top", -Math.PI / 2, 1.57], ["front", -Math.PI / 2, 0], ["side", 0, 0]])
    $(id).addEventListener("click", () => { Object.assign(camera, { turn, tilt }); look(); });
  new ResizeObserver(redraw).observe(canvas);
}

function startGraphics() {
  gl = canvas.getContext("webgl", { antialias: true });
  if (!gl) throw new Error("this browser shows no 3-D graphics (WebGL)");
  program = gl.createProgram();
  shaders.forEach((source, i) => {
    const shader = gl.createShader(i ? gl.FRAGMENT_SHADER : gl.VERTEX_SHADER);
    gl.shaderSource(shader, source), gl.compileShader(shader), gl.attachShader(program, shader);
  });
  gl.linkProgram(program), gl.useProgram(program);
  for (const name of ["position", "normal", "colour"]) gl.enableVertexAttribArray(program[name] = gl.getAttribLocation(program, name));
  for (const name of ["view", "light", "lit", "nearer", "mark"]) program[name] = gl.getUniformLocation(program, name);
  gl.enable(gl.DEPTH_TEST), gl.depthFunc(gl.LEQUAL);
}

async function publishedModel(base64) {
  try {
    const packed = Uint8Array.from(atob(base64), c => c.charCodeAt(0));
    const text = await new Response(new Blob([packed]).stream().pipeThrough(new DecompressionStream("gzip"))).text();
    startGraphics();
    build(text.trimStart().startsWith("<") ? readXml(text) : readSolids(text));
    listen();
    look();
    tell("");
  } catch (error) {
    tell("The model can't be shown: " + error.message + ".");
  }
}

const script = document.createElement("script");
script.src = encodeURIComponent(document.body.dataset.model) + ".js";
script.onerror = () => tell("The model is missing: " + document.body.dataset.model + ".js must stand beside this page.");
document.body.append(script);
