#pragma once

// The redraw queue. Changes of the model ask for objects to be erased and drawn; the requests wait here, merged into one for each object,
// until the change is complete. Answers are 1 when done, 0 when not.

#include "geometry/plain.h"

int PlotBufferInit();    // at the start; before it nothing can be asked for
int PlotBufferFlush();   // carries everything out; 0 when something could not be drawn or erased
void PlotBufferClose();  // the model is gone: forgets what waits

// Of an object that changed. Listeners may refuse. What the queue doesn't take (it is off, or the model works on component definitions) is
// done at once. box: global; null when it isn't known.
int io_request_plot(int id, int type, const geometry::Extrema_c* box);
int io_request_unplot(int id, int type);
int io_replot_object(int id);             // both; 0 when there is no such object
int io_replot_objects_of_type(int type);  // 1

// Off: objects are drawn at once, and what waits already stays until the queue is on again. Always off with a
// QZ_PLOT_UNPLOT_BUFFER_SIZE of 0.
int PlotBufferIsEnabled();
int PlotBufferSetEnabled(int on);  // the value before

// Told of each request for objects of a type (0: of all) before it is taken: kind 1 plot, 0 unplot. Only 1 lets it pass. The same pair may
// be added several times, and is then removed as often.
using PlotListener_t = int (*)(int kind, int id);
int PlotBufferAddListener(int type, PlotListener_t);     // 1
int PlotBufferRemoveListener(int type, PlotListener_t);  // 0: was not there
