#pragma once

// Objects that 3-D views show as symbols. Records are in global coordinates; modes are those of object_highlight.h. Not 0: drawn.

#include <string>

class coRebarSplice_c;
struct db_cut_s;
struct db_object_s;
struct db_point_s;
struct dglWorldContext_t;

struct dglSymbolName_t {
    std::string file;
    int number = 0;
};
dglSymbolName_t dglJointSymbolName(bool isSelected, int status, bool isConceptual);  // status: 2 warning, more an error
dglSymbolName_t dglPointSymbolName(bool isSizedInModel, double height, int mode);    // height: above the view's plane

int dglDrawPointRecord(const db_point_s&, dglWorldContext_t&);
int dglDrawJointRecord(const db_object_s&, dglWorldContext_t&);
int dglDrawMacroRecord(const db_object_s&, dglWorldContext_t&);
int dglDrawCutRecord(const db_cut_s&, dglWorldContext_t&);  // fittings and plane cuts

int dglDrawPointById(int id, int sub, int mode, int world);
int dglDrawJointById(int id, int sub, int mode, int world, int type);
int dglExchangeJointSymbol(int id, int mode, int world);  // where it has one already; 0: it has none
int dglDrawMacroById(int id, int mode, int world);
bool dglDisplayConstructionCircle(int id, int mode, int world);

int dglDisplayWeld(int id, int mode, int world);
int dglExchangeWeldSymbol(int id, int mode, int world);  // as that of a joint
int dglDisplayRebarSplice(int id, int mode, int world);
int dglCompileRebarSplice(coRebarSplice_c&, int world, int mode);
int dglDrawPourBreakSymbol(int id, dglWorldContext_t&, int mode);
int dglRedrawTypedSymbol(int id, int sub, int type, bool isPointedAt, int world);  // the box around an assembly, a task, a hierarchy's node
