/*
 * Passes a picked point, or a cancel, from the pick command to whoever waits. A one-time taker
 * goes before the lasting listener.
 */
#include "dialogs/referencemodels/insertion_point.h"

#include <utility>

namespace {
std::function<void(double, double, double)> pointCallback, nextPointCallback;
std::function<void(const std::string&)> cancelCallback;
}  // namespace

void rmSetInsertPointCallback(std::function<void(double, double, double)> callback) { pointCallback = std::move(callback); }
void rmTakeNextInsertPoint(std::function<void(double, double, double)> callback) { nextPointCallback = std::move(callback); }
void rmSetInsertCancelCallback(std::function<void(const std::string&)> callback) { cancelCallback = std::move(callback); }

void rmCallInsertPointCallback(double x, double y, double z) {
    // The taker is removed before it runs, so it may ask for the next point itself without losing
    // that request.
    const auto next = std::exchange(nextPointCallback, {});
    if (const auto& callback = next ? next : pointCallback) callback(x, y, z);
}
void rmCallInsertCancelCallback() {
    if (cancelCallback) cancelCallback("");
}
