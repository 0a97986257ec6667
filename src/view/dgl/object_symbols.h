#pragma once

// Objects that 3-D views show as symbols. Records are in global coordinates; modes are those of object_highlight.h. Not 0: drawn.

class coRebarSplice_c;
struct db_cut_s;
struct db_object_s;
struct db_point_s;
struct dglWorldContext_t;

int dglDrawPointRecord(const db_point_s&, dglWorldContext_t&);
int dglDrawJointRecord(const db_object_s&, dglWorldContext_t&);
int dglDrawMacroRecord(const db_object_s&, dglWorldContext_t&);
int dglDrawCutRecord(const db_cut_s&, dglWorldContext_t&);  // fittings and plane cuts

int dglDrawPointById(int id, int sub, int mode, int world);
int dglDrawJointById(int id, int sub, int mode, int world, int type);
int dglDrawMacroById(int id, int mode, int world);

int dglDisplayWeld(int id, int mode, int world);
int dglDisplayRebarSplice(int id, int mode, int world);
int dglCompileRebarSplice(coRebarSplice_c&, int world, int mode);
int dglDrawPourBreakSymbol(int id, dglWorldContext_t&, int mode);
int dglRedrawTypedSymbol(int id, int sub, int type, bool isPointedAt, int world);  // the box around an assembly, a task, a hierarchy's node
