/*
 * Keeps one process-wide sink that is never null, so callers of Telemetry::Sink() need no check.
 */
#include "core/support/telemetry.h"

namespace morvik {

namespace {

TelemetrySink silent;
TelemetrySink* current = &silent;

}  // namespace

TelemetrySink& Telemetry::Sink() { return *current; }
void Telemetry::UseSink(TelemetrySink* sink) { current = sink ? sink : &silent; }

}  // namespace morvik
