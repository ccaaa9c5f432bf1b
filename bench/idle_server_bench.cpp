// How much of a core and how much memory a game server uses while nobody plays. Beside it runs a
// server without the library, in which a thread only wakes up as often as the library's loop.
#include <benchmark/benchmark.h>
#include <stdio.h>

#include <string>

#include "testing/backend/stand_in_backend.h"
#include "testing/files/temp_root.h"

namespace {

struct Taken {
  double core_percent = 0, megabytes = 0;
};

Taken result_of(FILE* server) {
  Taken taken;
  if (fscanf(server, "%lf %lf", &taken.core_percent, &taken.megabytes) != 2) taken = {};
  pclose(server);
  return taken;
}

void idle_server(benchmark::State& state) {
  const TempRoot root;
  const StandInBackend backend;
  Taken ours, sleeper;
  for (auto _ : state) {  // both run at once, so that other programs disturb both alike
    FILE* const our_server = popen((IDLE_SERVER " " + backend.ip()).c_str(), "r");
    sleeper = result_of(popen(IDLE_SERVER, "r"));
    ours = result_of(our_server);
  }
  if (ours.megabytes == 0) return state.SkipWithError("the server doesn't start");
  state.counters["core_percent"] = ours.core_percent;
  state.counters["MB"] = ours.megabytes;
  state.counters["sleeper_percent"] = sleeper.core_percent;
}
BENCHMARK(idle_server)->Iterations(1)->UseRealTime();

}  // namespace
