#pragma once

void exp_cut_faces(int part, int kind);  // hands the running export the faces that fittings (kind 2) or cuts (4) have made
