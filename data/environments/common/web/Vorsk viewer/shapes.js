// The published model as flat shapes: objects of { colour, tooltip, faces, lines }. A face is a normal and a bag of edges [a, b]; inside is
// what an odd number of edges separates from the outside, so holes and cut faces need no order. Millimetres, z upwards.
"use strict";

const V = {
  add: (a, b) => [a[0] + b[0], a[1] + b[1], a[2] + b[2]],
  sub: (a, b) => [a[0] - b[0], a[1] - b[1], a[2] - b[2]],
  mul: (a, f) => [a[0] * f, a[1] * f, a[2] * f],
  dot: (a, b) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2],
  cross: (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]],
  unit: a => V.mul(a, 1 / (Math.sqrt(V.dot(a, a)) || 1)),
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

function normalOf([loop]) {
  let normal = [0, 0, 0];
  for (let i = 2; i < loop.length; ++i) normal = V.add(normal, V.cross(V.sub(loop[i - 1], loop[0]), V.sub(loop[i], loop[0])));
  return V.unit(normal);
}

function sweep(object, rings) {  // each ring: the same loops at the next place
  const first = rings[0], last = rings[rings.length - 1];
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
  return rings;
}

const least = 1e-3, near = (a, b) => (a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2 + (a[2] - b[2]) ** 2 < 0.01 ** 2;
const heightOver = ({ origin, normal }) => p => V.dot(V.sub(p, origin), normal);

function clipped([a, b], height) {  // what of an edge lies below a plane
  const ha = height(a), hb = height(b);
  if (ha <= least && hb <= least) return [a, b];
  if (ha >= -least && hb >= -least) return null;
  const p = V.add(a, V.mul(V.sub(b, a), ha / (ha - hb)));
  return ha < hb ? [a, p] : [p, b];
}

function below(face, plane) {  // what of a face lies below a plane: its own edges, and new ones along the plane
  const height = heightOver(plane), above = face.edges.map(([a, b]) => [height(a) > least, height(b) > least]);
  if (above.every(([a, b]) => !a && !b)) return { edges: face.edges, lid: [] };
  if (above.every(([a, b]) => a && b)) return { edges: [], lid: [] };
  const edges = face.edges.map(edge => clipped(edge, height)).filter(Boolean), along = V.cross(face.normal, plane.normal), lid = [];
  if (Math.hypot(...along) < 1e-6) return { edges, lid };
  const crossings = face.edges.filter((_, i) => above[i][0] != above[i][1])
    .map(([a, b]) => V.add(a, V.mul(V.sub(b, a), height(a) / (height(a) - height(b)))));
  crossings.sort((p, q) => V.dot(p, along) - V.dot(q, along));
  for (let i = 1; i < crossings.length; i += 2) lid.push([crossings[i - 1], crossings[i]]);
  return { edges, lid };
}

function cut(object, plane) {  // takes away what lies on the normal's side
  const lid = [];
  for (const face of object.faces) {
    const rest = below(face, plane);
    face.edges = rest.edges.concat(rest.lid), lid.push(...rest.lid);
  }
  object.faces = object.faces.filter(face => face.edges.length > 2);
  object.lines = object.lines.map(line => clipped(line, heightOver(plane))).filter(Boolean);
  if (lid.length > 2) object.faces.push({ normal: plane.normal, edges: lid }), object.lines.push(...lid);
}

// ---- Openings: a cutter that sweep() made takes away what lies in its convex pieces. Its sides and caps close the hole where there is
// material beyond them.

function cutterOf([loop], [next], planes) {  // between two rings; a tube cuts all that its outside takes up
  const way = V.unit(V.sub(next[0], loop[0])), edges = edgesOf(loop).filter(edge => !near(...edge));
  const end = (ring, side) => {
    const normal = normalOf([ring]);
    return { origin: ring[0], normal: V.mul(normal, V.dot(normal, way) * side < 0 ? -1 : 1) };
  };
  const caps = [end(loop, -1), end(next, 1), ...planes];
  const wall = ([a, b]) => ({ origin: a, normal: V.unit(V.cross(V.sub(b, a), way)) });
  const turned = ({ origin, normal }) => ({ origin, normal: V.mul(normal, -1) });
  const isBelow = (p, plane) => heightOver(plane)(p) < 0;

  const pieces = [], isConvex = [1, -1].some(side => edges.map(wall).every(wall => loop.every(p => heightOver(wall)(p) * side < least)));
  if (isConvex) pieces.push(loop);
  else for (let corners = triangles({ normal: caps[0].normal, edges }); corners.length; corners = corners.slice(6))
    pieces.push([corners[0], corners[1], corners[2], corners[5]]);
  const bodies = pieces.map(piece => {
    const middle = V.mul(piece.reduce(V.add), 1 / piece.length);
    return edgesOf(piece).filter(edge => !near(...edge)).map(wall).map(plane => isBelow(middle, plane) ? plane : turned(plane));
  });
  const sides = edges.map(edge => {
    const plane = wall(edge), [a, b] = edge, beside = V.add(V.mul(V.add(a, b), 0.5), V.mul(plane.normal, 0.01)), along = V.cross(way, plane.normal);
    const isInside = bodies.some(walls => walls.every(wall => isBelow(beside, wall)));
    const ends = [{ origin: a, normal: along }, { origin: b, normal: along }].map((border, i) => isBelow(edge[1 - i], border) ? border : turned(border));
    return { wall: isInside ? turned(plane) : plane, borders: [...ends, ...caps] };
  });
  return { way, caps, sides, bodies: bodies.map(walls => [...walls, ...caps]) };
}

// Of a bag of edges: where two run along each other, they enclose nothing. The known ones are an outline already.
function outline(edges, known = []) {
  const rest = [], apart = [], [left, open] = [known, edges].map(all => all.filter(edge => !near(...edge)));
  while (open.length || left.length) {
    const isKnown = !open.length, [a, b] = (isKnown ? left : open).pop();
    const way = V.unit(V.sub(b, a)), place = p => V.dot(V.sub(p, a), way), length = place(b);
    const isOn = p => near(p, V.add(a, V.mul(way, place(p))));
    const twin = rest.findIndex(([c, d]) => isOn(c) && isOn(d) && Math.max(place(c), place(d)) > 0.01 && Math.min(place(c), place(d)) < length - 0.01);
    if (twin < 0) {
      (isKnown ? apart : rest).push([a, b]);
      continue;
    }
    const ends = [a, b, ...rest.splice(twin, 1)[0]].sort((p, q) => place(p) - place(q));
    open.push(...[[ends[0], ends[1]], [ends[2], ends[3]]].filter(edge => !near(...edge)));
  }
  return rest.concat(apart);
}

function covers([a, b], edge) {
  const way = V.unit(V.sub(b, a)), length = V.dot(V.sub(b, a), way);
  return edge.every(p => {
    const place = V.dot(V.sub(p, a), way);
    return place > -0.01 && place < length + 0.01 && near(p, V.add(a, V.mul(way, place)));
  });
}

function takeAway(object, { way, caps, sides, bodies }) {
  const within = (face, walls) => walls.reduce((rest, wall) => {
    const { edges, lid } = below(rest, wall);
    return { normal: face.normal, edges: edges.concat(lid) };
  }, face).edges;
  const section = wall => ({ normal: wall.normal, edges: outline(object.faces.flatMap(face => below(face, wall).lid)) });
  const lids = [
    ...sides.map(({ wall, borders }) => ({ normal: wall.normal, edges: outline(within(section(wall), borders)) })),
    ...caps.map(cap => {
      const whole = section(cap);
      return { normal: cap.normal, edges: outline(bodies.flatMap(walls => within(whole, walls.filter(wall => wall != cap)))) };
    }),
  ].filter(lid => lid.edges.length > 2);
  for (const face of object.faces) {
    const gone = bodies.flatMap(walls => within(face, walls));
    if (gone.length) face.edges = outline(gone, face.edges);  // what two outlines enclose is outside
  }
  object.faces = object.faces.filter(face => face.edges.length > 2).concat(lids);

  for (const walls of bodies) object.lines = object.lines.flatMap(line => {
    const inside = walls.reduce((rest, wall) => rest && clipped(rest, heightOver(wall)), line);
    return !inside || near(...inside) ? [line] : [[line[0], inside[0]], [inside[1], line[1]]].filter(rest => !near(...rest));
  });
  const goesOn = (lid, edge) => {  // in the same plane, or around
    const alike = Math.abs(V.dot(V.unit(V.sub(edge[1], edge[0])), way)) > 0.999 ? 0.85 : 0.9999;
    return object.faces.some(face => face != lid && Math.abs(V.dot(face.normal, lid.normal)) > alike &&
      face.edges.some(other => covers(edge, other) || covers(other, edge)));
  };
  for (const lid of lids) object.lines.push(...lid.edges.filter(edge => !goesOn(lid, edge)));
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
    return sweep(object, [-0.5, 0.5].map(end => [outline.map(p => place(frame, [p[0], p[1], p[2] + middle + end * thickness]))]));
  };

  const beam = (object, frame, element) => {
    const sections = profiles.get(child(element, "SectionName").textContent) || [];
    if (!sections.length) return [];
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
    return sweep(object, ends.map(s => ring({ ...frame, origin: place(frame, [from + (to - from) * s.at, 0, 0]) }, s.loops)));
  };

  const shapeOf = (part, object) => {  // also tells what its planes are, and its rings
    const frame = frameOf(part), line = child(part, "Beam"), flat = child(part, "ContourPlate");
    const rings = [...(flat ? [plate(object, frame, flat)] : []), ...(line ? [beam(object, frame, line)] : [])];
    const planes = [...all(part, "CutPlane"), ...all(line, "FittingPlane")].map(frameOf)
      .map(plane => ({ origin: place(frame, plane.origin), normal: turn(frame, plane.z) }));
    for (const plane of planes) cut(object, plane);
    return { rings, planes };
  };

  return [...page.querySelectorAll("BramixModel > Structure > Part")].map(part => {
    const texts = ["Name", "PartNumber", "Material"].map(name => name == "PartNumber" ? (part.getAttribute(name) || "").replace(/^ \(\)$/, "") : (child(part, name) || {}).textContent);
    const object = { colour: number(part, "Class"), tooltip: texts.filter(Boolean).join("\n"), faces: [], lines: [] };
    const others = operation => all(part, "BooleanPart").filter(other => other.getAttribute("BooleanOperation") == operation).flatMap(other => all(other, "Part"));
    const body = { faces: [], lines: [] }, { planes } = shapeOf(part, body), shapes = [body];
    for (const added of others("ADD")) {
      const shape = { faces: [], lines: [] };
      shapeOf(added, shape), shapes.push(shape);
      for (const plane of planes) cut(shape, plane);
    }
    const openings = others("SUBTRACT");
    if (openings.length) for (const face of shapes.flatMap(shape => shape.faces)) face.edges = outline(face.edges);
    for (const opening of openings) {
      const { rings, planes } = shapeOf(opening, { faces: [], lines: [] });
      for (const path of rings) for (let i = 1; i < path.length; ++i) {
        const [from, to] = [path[i - 1], path[i]];
        if (!near(from[0][0], to[0][0])) for (const shape of shapes) takeAway(shape, cutterOf(from, to, planes));
      }
    }
    for (const { faces, lines } of shapes) object.faces.push(...faces), object.lines.push(...lines);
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
