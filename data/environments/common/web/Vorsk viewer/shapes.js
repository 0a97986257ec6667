// The published model as flat shapes: objects of { colour, tooltip, faces, lines }. A face is a normal and a bag of edges [a, b]; inside is
// what an odd number of edges separates from the outside, so holes and cut faces need no order. Millimetres, z upwards.
"use strict";

const V = {
  add: (a, b) => [a[0] + b[0], a[1] + b[1], a[2] + b[2]],
  sub: (a, b) => [a[0] - b[0], a[1] - b[1], a[2] - b[2]],
  mul: (a, f) => [a[0] * f, a[1] * f, a[2] * f],
  dot: (a, b) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2],
  cross: (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]],
  unit: a => V.mul(a, 1 / (Math.hypot(...a) || 1)),
};

const edgesOf = loop => loop.map((p, i) => [p, loop[(i + 1) % loop.length]]);

// ---- A solid dump: a text with a block for each object

function readSolids(text) {
  const objects = [];
  let at = 0;
  const line = () => {
    const end = text.indexOf("\n", at), from = at;
    at = end < 0 ? text.length : end + 1;
    return text.slice(from, end < 0 ? text.length : end).trim();
  };
  const point = () => line().split(" ").map(Number);
  let object = null, face = null;
  while (at < text.length) {
    const word = line();
    if (word == "BO") objects.push(object = { colour: Number(line().split(" ")[1]), tooltip: "", faces: [], lines: [] });
    else if (word == "BF") line(), object.faces.push(face = { normal: point(), edges: [] });
    else if (word == "BL") {
      const loop = [];
      for (let p = line(); p != "EL" && at < text.length; p = line()) loop.push(p.split(" ").map(Number));
      face.edges.push(...edgesOf(loop));
    } else if (word.startsWith("L ")) {
      const edge = [point(), point()], isSeen = word != "L 1" && word != "L 2";
      if (isSeen) object.lines.push(edge);
    }
  }
  return objects;
}

// ---- The XML model: parts as sections that run along lines, and flat plates; planes cut them

const chamferSteps = 6;

function chamfered(vertices) {  // corners as { p, type, x, y } in their plane
  const points = [];
  vertices.forEach(({ p, type, x, y }, i) => {
    const before = V.sub(vertices[(i + vertices.length - 1) % vertices.length].p, p), after = V.sub(vertices[(i + 1) % vertices.length].p, p);
    const u = V.unit(before), v = V.unit(after);
    if (type == "BEVEL" && x > 0 && y > 0) return points.push(V.add(p, V.mul(u, x)), V.add(p, V.mul(v, y)));
    const half = Math.acos(Math.max(-1, Math.min(1, V.dot(u, v)))) / 2, distance = x / Math.tan(half);
    if (type != "ROUND" || !(x > 0) || half < 0.01 || half > 1.56 || distance > Math.min(Math.hypot(...before), Math.hypot(...after)) + 0.1)
      return points.push(p);
    const centre = V.add(p, V.mul(V.unit(V.add(u, v)), x / Math.sin(half)));
    const from = V.sub(V.add(p, V.mul(u, distance)), centre), to = V.sub(V.add(p, V.mul(v, distance)), centre);
    for (let step = 0; step <= chamferSteps; ++step) {
      const part = step / chamferSteps, mixed = V.add(V.mul(from, 1 - part), V.mul(to, part));
      points.push(V.add(centre, V.mul(V.unit(mixed), x)));
    }
  });
  return points;
}

function sweep(object, rings) {  // each ring: the same loops at the next place
  const first = rings[0], last = rings[rings.length - 1];
  const normalOf = loops => {
    let normal = [0, 0, 0];
    for (const loop of loops.slice(0, 1)) for (let i = 2; i < loop.length; ++i)
      normal = V.add(normal, V.cross(V.sub(loop[i - 1], loop[0]), V.sub(loop[i], loop[0])));
    return V.unit(normal);
  };
  for (const loops of [first, last]) {
    const edges = loops.flatMap(edgesOf);
    object.faces.push({ normal: normalOf(loops), edges });
    object.lines.push(...edges);
  }
  for (let r = 1; r < rings.length; ++r) first.forEach((loop, l) => loop.forEach((_, i) => {
    const next = (i + 1) % loop.length, a = rings[r - 1][l], b = rings[r][l];
    const corners = [a[i], a[next], b[next], b[i]], normal = V.unit(V.cross(V.sub(b[i], a[i]), V.sub(a[next], a[i])));
    object.faces.push({ normal, edges: edgesOf(corners) });
    const previous = loop[(i + loop.length - 1) % loop.length], u = V.unit(V.sub(loop[i], previous)), v = V.unit(V.sub(loop[next], loop[i]));
    if (V.dot(u, v) < 0.85) object.lines.push([a[i], b[i]]);
  }));
}

function cut(object, origin, normal) {  // takes away what lies on the normal's side
  const height = p => V.dot(V.sub(p, origin), normal), least = 1e-3;
  const clipped = ([a, b]) => {
    const ha = height(a), hb = height(b);
    if (ha <= least && hb <= least) return [a, b];
    if (ha >= -least && hb >= -least) return null;
    const p = V.add(a, V.mul(V.sub(b, a), ha / (ha - hb)));
    return ha < hb ? [a, p] : [p, b];
  };
  const lid = [];
  for (const face of object.faces) {
    const along = V.cross(face.normal, normal), isParallel = Math.hypot(...along) < 1e-6;
    const crossings = [], edges = [];
    for (const [a, b] of face.edges) {
      const rest = clipped([a, b]);
      if (rest) edges.push(rest);
      if (!isParallel && (height(a) > least) != (height(b) > least)) crossings.push(V.add(a, V.mul(V.sub(b, a), height(a) / (height(a) - height(b)))));
    }
    crossings.sort((p, q) => V.dot(p, along) - V.dot(q, along));
    for (let i = 1; i < crossings.length; i += 2) edges.push([crossings[i - 1], crossings[i]]), lid.push([crossings[i - 1], crossings[i]]);
    face.edges = edges;
  }
  object.faces = object.faces.filter(face => face.edges.length > 2);
  object.lines = object.lines.map(clipped).filter(Boolean);
  if (lid.length > 2) object.faces.push({ normal, edges: lid }), object.lines.push(...lid);
}

function readXml(text) {
  const page = new DOMParser().parseFromString(text, "application/xml");
  if (page.querySelector("parsererror")) throw new Error("the XML file is damaged");
  const child = (element, name) => [...(element ? element.children : [])].find(c => c.nodeName == name);
  const all = (element, name) => [...(element ? element.children : [])].filter(c => c.nodeName == name);
  const number = (element, name) => Number(element.getAttribute(name) || 0);
  const vector = element => { const v = child(element, "Vector3D"); return [number(v, "X"), number(v, "Y"), number(v, "Z")]; };
  const verticesOf = polygon => all(polygon, "Vertex").map(v =>
    ({ p: vector(v), type: v.getAttribute("ChamferType"), x: number(v, "ChamferDim1"), y: number(v, "ChamferDim2") }));
  const frameOf = element => {
    const location = child(element, "Location"), x = vector(child(location, "XAxis")), y = vector(child(location, "YAxis"));
    return { origin: vector(child(location, "Origin")), x, y, z: V.cross(x, y) };
  };
  const place = (frame, p) => V.add(frame.origin, V.add(V.mul(frame.x, p[0]), V.add(V.mul(frame.y, p[1]), V.mul(frame.z, p[2]))));
  const turn = (frame, d) => V.sub(place(frame, d), frame.origin);

  const profiles = new Map();
  for (const profile of page.querySelectorAll("BramixModel > Profiles > Profile"))
    profiles.set(child(profile, "Name").textContent, all(child(profile, "CustomProfile"), "CrossSection").map(section =>
      ({ at: number(section, "XPos"), loops: all(section, "Polygon").map(polygon => chamfered(verticesOf(polygon))) })));

  const plate = (object, frame, element) => {
    const thickness = number(element, "Thickness"), side = { FRONT: 1, BACK: -1 }[element.getAttribute("PlateZReference")] || 0;
    const middle = number(element, "PlateZOffset") + side * thickness / 2, outline = chamfered(verticesOf(child(element, "Polygon")));
    sweep(object, [-0.5, 0.5].map(end => [outline.map(p => place(frame, [p[0], p[1], p[2] + middle + end * thickness]))]));
  };

  const beam = (object, frame, element) => {
    const sections = profiles.get(child(element, "SectionName").textContent) || [];
    if (!sections.length) return;
    const corners = sections.flatMap(s => s.loops.flat());
    const extent = axis => Math.max(...corners.map(p => p[axis])) - Math.min(...corners.map(p => p[axis]));
    const toY = { BOTTOM: 0.5, TOP: -0.5 }[element.getAttribute("SectionYReference")] || 0;
    const toZ = { FRONT: 0.5, BACK: -0.5 }[element.getAttribute("SectionZReference")] || 0;
    const offset = [number(element, "SectionYOffset") + toY * extent(0), -number(element, "SectionZOffset") + toZ * extent(1)];
    const length = number(element, "Length"), size = extent(0) + extent(1);
    const ring = (at, loops) => loops.map(loop => loop.map(p => place(at, [0, p[0] + offset[0], p[1] + offset[1]])));

    const curve = child(element, "CurvedBeam"), bent = child(element, "PolyBeam");
    let path = [[0, 0, 0], [length, 0, 0]];
    if (bent) path = verticesOf(child(bent, "Polyline")).map(v => v.p);
    if (curve) {
      const radius = number(curve, "Radius"), half = Math.asin(Math.min(1, length / 2 / Math.abs(radius))), steps = 24;
      path = Array.from({ length: steps + 1 }, (_, i) => {
        const angle = half * (2 * i / steps - 1), rise = (Math.cos(angle) - Math.cos(half)) * radius;
        const x = length / 2 + Math.sin(angle) * Math.abs(radius);
        return curve.getAttribute("Plane") == "XY" ? [x, rise, 0] : [x, 0, rise];
      });
    }
    if (path.length > 2) {  // mitred at the corners
      const ways = path.slice(1).map((p, i) => V.unit(V.sub(p, path[i])));
      const start = { ...frame, origin: place(frame, path[0]), x: turn(frame, ways[0]) };  // an arc leaves its chord at once
      if (curve && curve.getAttribute("Plane") == "XY") start.y = V.cross(frame.z, start.x);
      else if (curve) start.z = V.cross(start.x, frame.y);
      let loops = ring(start, sections[0].loops);
      const rings = [loops];
      ways.forEach((way, i) => {
        const end = place(frame, path[i + 1]), direction = turn(frame, way);
        const normal = V.unit(turn(frame, V.add(way, ways[i + 1] || way)));
        loops = loops.map(loop => loop.map(p => V.add(p, V.mul(direction, V.dot(V.sub(end, p), normal) / (V.dot(direction, normal) || 1)))));
        rings.push(loops);
      });
      return sweep(object, rings);
    }
    // Fittings may lengthen a beam: it begins beyond them and is cut there.
    let from = 0, to = length;
    for (const fitting of all(element, "FittingPlane").map(frameOf)) {
      if (Math.abs(fitting.z[0]) < 0.05) continue;
      const at = fitting.origin[0] + (fitting.origin[1] * fitting.z[1] + fitting.origin[2] * fitting.z[2]) / fitting.z[0];
      const slant = size * Math.hypot(fitting.z[1], fitting.z[2]) / Math.abs(fitting.z[0]);
      if (fitting.z[0] < 0) from = Math.min(from, at - slant); else to = Math.max(to, at + slant);
    }
    const ends = sections.length > 1 ? sections : [{ ...sections[0], at: 0 }, { ...sections[0], at: 1 }];
    sweep(object, ends.map(s => ring({ ...frame, origin: place(frame, [from + (to - from) * s.at, 0, 0]) }, s.loops)));
  };

  return [...page.querySelectorAll("BramixModel > Structure > Part")].map(part => {
    const texts = ["Name", "PartNumber", "Material"].map(name => name == "PartNumber" ? (part.getAttribute(name) || "").replace(/^ \(\)$/, "") : (child(part, name) || {}).textContent);
    const object = { colour: number(part, "Class"), tooltip: texts.filter(Boolean).join("\n"), faces: [], lines: [] };
    const frame = frameOf(part), line = child(part, "Beam"), flat = child(part, "ContourPlate");
    if (flat) plate(object, frame, flat);
    if (line) beam(object, frame, line);
    for (const plane of [...all(part, "CutPlane"), ...all(line, "FittingPlane")].map(frameOf)) cut(object, place(frame, plane.origin), turn(frame, plane.z));
    return object;
  });
}

// ---- Triangles of a face: it is cut into bands at its corners, and each band into trapezia

function triangles(face) {
  const size = face.normal.map(Math.abs), w = size.indexOf(Math.max(...size)), u = (w + 1) % 3, v = (w + 2) % 3;
  const found = [], edges = face.edges.filter(([a, b]) => Math.abs(a[v] - b[v]) > 1e-4).map(([a, b]) => a[v] < b[v] ? [a, b] : [b, a]);
  const levels = [...new Set(edges.flatMap(([a, b]) => [a[v], b[v]]))].sort((a, b) => a - b);
  const at = ([a, b], level) => V.add(a, V.mul(V.sub(b, a), (level - a[v]) / (b[v] - a[v])));
  for (let i = 1; i < levels.length; ++i) {
    const low = levels[i - 1], high = levels[i];
    if (high - low < 1e-4) continue;
    const across = edges.filter(([a, b]) => a[v] < low + 5e-5 && b[v] > high - 5e-5).map(edge => [at(edge, low), at(edge, high)]);
    across.sort((a, b) => a[0][u] + a[1][u] - b[0][u] - b[1][u]);
    for (let k = 1; k < across.length; k += 2) {
      const [a, d] = across[k - 1], [b, c] = across[k];
      found.push(a, b, c, a, c, d);
    }
  }
  return found;
}
