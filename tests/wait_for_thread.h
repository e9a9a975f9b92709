// Lets the network thread of an engine catch up, so that it keeps step with the frames however busy the machine is.
#pragma once

#include <future>

#include "engine/object/engine.h"
#include "engine/web/sockets.h"

inline void WaitForNetworkThread(Engine& engine) {
  std::promise<void> done;
  NetworkThread& thread = engine.Use<NetworkThread>();
  // It reads its sockets between two actions.
  thread.Post([&](Network&) { thread.Post([&](Network&) { thread.Post([&](Network&) { done.set_value(); }); }); });
  done.get_future().wait();
}
