/*
 * Prints draw calls, triangles and processor time of the same view under six settings of the
 * render pipeline. After the visitor has entered, each case replaces the pipeline of the camera's
 * world and draws it three times.
 */
#include <cstdio>
#include <ctime>

#include "core/client_context.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/graphics.h"
#include "engine/draw/light.h"
#include "engine/draw/passes/pipeline.h"
#include "tests/driver/visit.h"

namespace ZoMobile::Driver {

namespace {

// Shadows are off only where shadowDistance is 0; "shadows" and "all" keep the default distance.
struct Case {
    const char* name;
    RenderPipeline pipeline;
    bool post;
};

/// Of all threads: without a graphics card, those that draw are nearly all of it.
double ProcessorSeconds() { return double(std::clock()) / CLOCKS_PER_SEC; }

Routine Measure(Visit& visit) {
    co_await visit.Enter();
    Camera& camera = *ZoClientContext::Camera();
    // All lights may cast shadows, so that the distance alone decides in each case.
    for (Light* light : Light::All()) light->castsShadows = true;
    const Case cases[] = {{"plain", {.shadowDistance = 0}, false},
                          {"scale 0.75", {.renderScale = 0.75f, .shadowDistance = 0}, false},
                          {"shadows", {}, false},
                          {"bloom", {.shadowDistance = 0, .hdr = true}, true},
                          {"4 samples", {.samples = 4, .shadowDistance = 0}, false},
                          {"all", {.samples = 4, .hdr = true}, true}};
    Graphics::Watched = true;
    RenderPipeline::MostSamples = 4;
    for (const auto& [name, pipeline, post] : cases) {
        // The whole pipeline is replaced, so no setting of the case before lingers.
        camera.InWorld().Part<RenderPipeline>() = pipeline;
        camera.postProcessing = post;
        double all = 0;
        for (int frame = 0; frame < 3; ++frame) {  // the first ones compile shaders
            const double start = ProcessorSeconds();
            Drawing::DrawWorlds();
            // Reading the screen back waits for the drawing to finish, so its cost falls within
            // the measured span.
            Graphics::ReadScreen();
            // Overwritten each time, so only the third frame is reported. Four threads busy for
            // 0.1 s count as 400 ms.
            all = ProcessorSeconds() - start;
        }
        std::printf("%-10s %4lld draw calls, %5.2f M triangles, %5.0f ms of all processors\n", name,
                    static_cast<long long>(Graphics::Drawn.calls), double(Graphics::Drawn.triangles) / 1e6,
                    all * 1e3);
    }
    Graphics::Watched = false;
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "pass_costs", ZoMobile::Driver::Measure);
}
