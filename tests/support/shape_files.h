/*
 * Composes two small exchange files in memory, a STEP solid and an IGES line, and returns their
 * text; nothing is written to disk here. stepBlock joins fixed entities with generated ones, which
 * refer to each other by ranges of numbers: 1 to 15 are fixed, 100 to 107 points, 110 to 117
 * vertices, 500 to 505 faces, and the rest count up from 1000. igesLine lays out its cards by
 * column, so the blanks in its strings matter.
 */
#pragma once

// Small files of shapes, for tests of their readers.

#include <algorithm>
#include <map>
#include <string>

#include "geometry/vector_math.h"

// A block of 3 x 2 x 1 m in a STEP file, in millimetres
inline std::string stepBlock() {
    std::string data =
        "#1=APPLICATION_CONTEXT('a');\n#2=PRODUCT_CONTEXT('',#1,'mechanical');\n#3=PRODUCT('Pump','Pump','',(#2));\n"
        "#4=PRODUCT_DEFINITION_FORMATION('','',#3);\n#5=PRODUCT_DEFINITION_CONTEXT('part definition',#1,'design');\n"
        "#6=PRODUCT_DEFINITION('','',#4,#5);\n#7=PRODUCT_DEFINITION_SHAPE('','',#6);\n#8=SHAPE_DEFINITION_REPRESENTATION(#7,#9);\n"
        "#9=ADVANCED_BREP_SHAPE_REPRESENTATION('',(#10),#11);\n#10=MANIFOLD_SOLID_BREP('',#15);\n"
        "#11=(GEOMETRIC_REPRESENTATION_CONTEXT(3)GLOBAL_UNIT_ASSIGNED_CONTEXT((#12,#13,#14))REPRESENTATION_CONTEXT('',''));\n"
        "#12=(LENGTH_UNIT()NAMED_UNIT(*)SI_UNIT(.MILLI.,.METRE.));\n#13=(NAMED_UNIT(*)PLANE_ANGLE_UNIT()SI_UNIT($,.RADIAN.));\n"
        "#14=(NAMED_UNIT(*)SI_UNIT($,.STERADIAN.)SOLID_ANGLE_UNIT());\n#15=CLOSED_SHELL('',(#500,#501,#502,#503,#504,#505));\n";
    // The bits of the index choose the coordinates, 1 for x, 2 for y and 4 for z: corner 5 is
    // (3000, 0, 1000).
    const auto corner = [](int i) { return Vector_c{i & 1 ? 3000. : 0, i & 2 ? 2000. : 0, i & 4 ? 1000. : 0}; };
    const auto triple = [](const Vector_c& v) {
        return "(" + std::to_string(v.x) + "," + std::to_string(v.y) + "," + std::to_string(v.z) + ")";
    };
    for (int i = 0; i < 8; ++i)
        data += "#" + std::to_string(100 + i) + "=CARTESIAN_POINT(''," + triple(corner(i)) + ");\n#" + std::to_string(110 + i) +
                "=VERTEX_POINT('',#" + std::to_string(100 + i) + ");\n";
    // Each row goes round its face so that the normal computed below points out of the block. A
    // reversed row would turn it inwards.
    constexpr int faces[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
    int next = 1000;
    std::map<std::pair<int, int>, int> edges;
    for (int f = 0; f < 6; ++f) {
        std::string loop;
        for (int k = 0; k < 4; ++k) {
            const int a = faces[f][k], b = faces[f][(k + 1) % 4], low = std::min(a, b), high = std::max(a, b);
            // Two faces share an edge, so the key is sorted: 24 passes make 12 edges. A new entry
            // is 0, which no entity here has as its number.
            int& edge = edges[{low, high}];
            if (!edge) {
                const std::string n = std::to_string(next), n1 = std::to_string(next + 1), n2 = std::to_string(next + 2);
                data += "#" + n + "=DIRECTION(''," + triple(geometry::Normalised(corner(high) - corner(low))) + ");\n#" + n1 +
                        "=VECTOR('',#" + n + ",1.);\n#" + n2 + "=LINE('',#" + std::to_string(100 + low) + ",#" + n1 + ");\n";
                edge = next + 3;
                data += "#" + std::to_string(edge) + "=EDGE_CURVE('',#" + std::to_string(110 + low) + ",#" + std::to_string(110 + high) +
                        ",#" + n2 + ",.T.);\n";
                next += 4;
            }
            // The curve runs from the lower corner to the higher one; .F. says that this face
            // follows it backwards, as face 0 does from 3 to 1.
            data += "#" + std::to_string(next) + "=ORIENTED_EDGE('',*,*,#" + std::to_string(edge) + (a < b ? ",.T.);\n" : ",.F.);\n");
            loop += (k ? ",#" : "#") + std::to_string(next++);
        }
        // For face 0, x is (0, 1, 0) and the last corner lies along (1, 0, 0), so z is (0, 0, -1):
        // down, out of the block.
        const Vector_c p = corner(faces[f][0]), x = geometry::Normalised(corner(faces[f][1]) - p),
                       z = geometry::Cross(x, geometry::Normalised(corner(faces[f][3]) - p));
        const auto id = [&](int i) { return "#" + std::to_string(next + i); };
        data += id(0) + "=EDGE_LOOP('',(" + loop + "));\n" + id(1) + "=FACE_OUTER_BOUND(''," + id(0) + ",.T.);\n" + id(2) +
                "=DIRECTION(''," + triple(z) + ");\n" + id(3) + "=DIRECTION(''," + triple(x) + ");\n" + id(4) + "=AXIS2_PLACEMENT_3D('',#" +
                std::to_string(100 + faces[f][0]) + "," + id(2) + "," + id(3) + ");\n" + id(5) + "=PLANE(''," + id(4) + ");\n#" +
                std::to_string(500 + f) + "=ADVANCED_FACE('',(" + id(1) + ")," + id(5) + ",.T.);\n";
        // id() counts from next, so next moves on only after all six entities are written.
        next += 6;
    }
    return "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nFILE_NAME('','',(''),(''),'','','');\nFILE_SCHEMA(('AUTOMOTIVE_DESIGN'))"
           ";\n"
           "ENDSEC;\nDATA;\n" +
           data + "ENDSEC;\nEND-ISO-10303-21;\n";
}

inline std::string igesLine() {  // from the origin to (4, 3, 0) m; cards of 80 columns
    std::string file;
    // Text is padded or cut to 72 columns, the section letter is column 73, and the number is
    // right-aligned in the last seven.
    const auto card = [&](std::string text, char section, int number) {
        text.resize(72, ' ');
        std::string place = std::to_string(number);
        file += text + section + std::string(7 - place.size(), ' ') + place + "\n";
    };
    card("By hand", 'S', 1);
    card("1H,,1H;,4Hline,4Hline,4Hhand,4Hhand,32,38,6,308,15,4Hline,1.0,2,2HMM,1,", 'G', 1);
    card("1.0,13H240506.070809,0.01,10000.0,4Hhand,4Hhand,11,0,13H240506.070809;", 'G', 2);
    // Fields are eight columns wide, so the nine zeros at the end are a 0 and an eight-digit
    // status.
    card("     110       1       0       0       0       0       0       000000000", 'D', 1);
    card("     110       0       0       1       0                               0", 'D', 2);
    card("110,0.0,0.0,0.0,4000.0,3000.0,0.0;                                     1", 'P', 1);
    // The number of cards in each section; it has to follow when a card is added above.
    card("S      1G      2D      2P      1", 'T', 1);
    return file;
}
