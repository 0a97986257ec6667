#pragma once

// Codes of the drawing library.

namespace drawings {

enum DrawingKind_e {
    KIND_SINGLE_PART = 1,
    KIND_ASSEMBLY = 2,
    KIND_GENERAL = 3,
    KIND_MULTI = 7,
    KIND_CAST_UNIT = 8,        // for all of one position
    KIND_CAST_UNIT_ALONE = 9,  // for one of them
};

enum DrawingStatus_e : unsigned {  // what GetDrawingStatus answers
    STATUS_EXISTS = 1,
    STATUS_LOCKED = 2,
    STATUS_PARTS_CHANGED = 4,     // update the views
    STATUS_QUANTITY_CHANGED = 8,  // quantities or texts: refresh
    STATUS_EDITED = 0x10,         // by hand: update, never make anew silently
    STATUS_ISSUED = 0x40,
    STATUS_CHANGED_AFTER_ISSUE = 0x80,
    STATUS_LINKED_CHANGED = 0x100,  // a drawing whose views it shows
    STATUS_MARK_CHANGED = 0x200,    // its object got another mark, so it needs another name key
    STATUS_EMPTY = 0x400,           // all parts deleted, or the content is missing: may be made anew
    STATUS_FROZEN = 0x800,
    STATUS_NEEDS_UPDATE = STATUS_LOCKED | STATUS_PARTS_CHANGED | STATUS_QUANTITY_CHANGED | STATUS_LINKED_CHANGED | STATUS_MARK_CHANGED,
};

enum ChangeState_e {  // the column of the drawing list, stored in the entry
    CHANGE_NONE = 1,
    CHANGE_PARTS = 2,
    CHANGE_QUANTITY = 3,
    CHANGE_UPDATED = 4,
    CHANGE_LINKED = 5,
    CHANGE_QUANTITY_DECREASED = 6,
    CHANGE_ALL_DELETED = 7,
    CHANGE_QUANTITY_INCREASED = 8,
    CHANGE_QUANTITY_DECREASED_2 = 9,
    CHANGE_CLONED = 10,
    CHANGE_DRAWING_UPDATED = 11,
    CHANGE_COPIED_VIEW = 12,
    CHANGE_PARTS_CHECK = 13,  // parts modified, only checking needed
};
unsigned StatusOfChange(int changeState);  // the status bit that it sets, 0 none

}  // namespace drawings

// Types of drawing objects: records, events, and the class of their segments. Negative in clicks: inside another object.
enum GrObjectType_e {
    GR_O_LAYER = 225,
    GR_O_LAYER_RULE = 226,
    GR_O_MODEL_VIEW = 251,
    GR_O_TEXT = 254,  // texts, symbols, level marks, revision marks, notes
    GR_O_DIMENSION = 256,
    GR_O_DIM_SET = 257,
    GR_O_OBJECT_TYPES = 258,  // only in questions: any
    GR_O_DRAWING_PART = 259,
    GR_O_DRAWING_VIEWS = 260,
    GR_O_LAYOUT_SIZE = 261,
    GR_O_LAYOUT_SHEET = 262,
    GR_O_LAYOUT_TABLE = 263,
    GR_O_MARK = 264,
    GR_O_SHEET = 266,
    GR_O_DRAWING = 269,  // its properties
    GR_O_SECTION_MARK = 273,
    GR_O_GRID = 275,
    GR_O_NEW_DRAWING = 276,  // only in events
    GR_O_WELD = 277,         // weld marks
    GR_O_GRAPHIC_OBJECT = 278,
    GR_O_FOREIGN_OBJECT = 279,  // what a graphic object carries: file, link, drawing
    GR_O_VIEW_FILTER = 301,
    GR_O_GRID_LINE = 302,
    GR_O_DETAIL_MARK = 303,
    GR_O_SELECTABLE = 304,  // only in questions
    GR_O_PLUGIN = 305,
    GR_O_LEADERLINE = 311,
    GR_O_DIMENSION_LINK = 320,
    GR_O_DRAWING_PART_WELD = 325,
};

enum GrEvent_e {
    GR_E_NEW_DRAWING = 1,  // of type 276: drop caches
    GR_E_VIEW_FRAME = 2,   // of type 260; view 0: all
    GR_E_VIEW_CONTENT = 4,
    GR_E_PART_HOLES = 6,  // what depends on a part: holes, hidden lines, marks, dimensions
    GR_E_PART_HIDDEN_LINES = 9,
    GR_E_VIEW_LABELS = 10,
    GR_E_VIEW_BOX = 11,
    GR_E_PLUGIN_INPUT = 12,
    GR_E_SET_CREATED = 16,  // joins its neighbours
    GR_E_PART_MARKS = 18,
    GR_E_PART_DIMENSIONS = 19,
    GR_E_PROPERTIES = 22,  // presentation only
    GR_E_REBUILD = 29,
    GR_E_DIMENSION_DRAWING = 31,
    GR_E_VIEW_DIMENSIONING = 37,
    GR_E_NEIGHBOURS = 40,
    GR_E_RUN_PLUGIN = 50,
    GR_E_PROTECTION = 52,
    GR_E_CREATION_SETTINGS = 55,
    GR_E_VIEW_INSERTED = 60,
};

enum GrModelObjectKind_e {  // of a model object in a drawing
    GR_K_PART = 2,
    GR_K_JOINT = 3,
    GR_K_BOLT = 10,
    GR_K_WELD = 13,
    GR_K_ASSEMBLY = 15,
    GR_K_REBAR = 47,
    GR_K_REFERENCE = 48,
    GR_K_SURFACING = 73,
    GR_K_CHAMFER = 79,
    GR_K_POUR_BREAK = 89,
    GR_K_POUR = 90,
};

enum GrTextCategory_e { GR_T_TEXT = 0, GR_T_LEVEL_MARK = 1, GR_T_REVISION_MARK = 2, GR_T_SYMBOL = 3, GR_T_NOTE = 4 };

enum GrShape_e {  // of a graphic object
    GR_S_LINE = 1,
    GR_S_CIRCLE = 2,
    GR_S_RECTANGLE = 3,
    GR_S_POLYGON = 4,
    GR_S_POLYLINE = 5,
    GR_S_ARC = 6,
    GR_S_LINK = 7,
    GR_S_TEXT_FILE = 8,
    GR_S_DWG = 9,
    GR_S_DRAWING_LINK = 10,
    GR_S_CLOUD = 11,
};

enum GrViewType_e {
    GR_V_FRONT = 1,
    GR_V_UP = 2,
    GR_V_BACK = 3,
    GR_V_DOWN = 4,
    GR_V_SIDE = 5,
    GR_V_BOLT = 6,
    GR_V_SECTION = 7,
    GR_V_MODEL = 8,
    GR_V_GRABBED = 9,
    GR_V_CONTAINER = 10,
    GR_V_LEFT = 11,
    GR_V_RIGHT = 12,
    GR_V_LINKED_CONTAINER = 13,
    GR_V_COPIED_CONTAINER = 14,
    GR_V_MIDDLE_SECTION = 15,
    GR_V_3D = 16,
};
