/*
 * Participants write each call they get from the simulation into one shared string, so a whole
 * frame can be compared as text. The letter is the participant and the sign after it the call, as
 * in "b1" for the first pass of b. Some participants add or remove others in the middle of a
 * frame, which pins down when such changes take effect.
 */
#include <gtest/gtest.h>

#include <string>

#include "lockstep/simulation/lockstep_simulation.h"

namespace lockstep {
namespace {

// Implements all interfaces, records each call, and can run an action during one of them.
struct Participant : ILockstepSimulant, ILockstepFrameHandler, IHashContributor {
  Participant(std::string name, std::string& calls) : name(std::move(name)), calls(calls) {}

  std::string name, actsOn;
  std::string& calls;
  std::function<void()> act;

  // Records the call before acting, so the text shows what triggered the action. An empty actsOn
  // matches no call; a test that sets it must set act too.
  void Called(const std::string& what) {
    calls += name + what + " ";
    if (what == actsOn) act();
  }
  void FrameBegin() override { Called("<"); }
  void FrameEnd() override { Called(">"); }
  void SimulationPreUpdate(int64_t) override { Called("1"); }
  void SimulationUpdate(int64_t elapsed) override {
    EXPECT_EQ(elapsed, 50);
    Called("2");
  }
  void SimulationPostUpdate(int64_t) override { Called("3"); }
  void CleanupReferences(const std::vector<ILockstepSimulant*>& others) override {
    Called("-" + std::to_string(others.size()));
  }
  void RemovedFromSimulation() override { Called("x"); }
  uint64_t ContributeToHash(uint64_t hash) override {
    Called("#");
    return hash + 1;
  }
};

struct Loop : testing::Test {
  std::string calls;
  LockstepSimulation simulation;
  Participant a{"a", calls}, b{"b", calls}, c{"c", calls};

  // 1000 ms / 20 frames gives the 50 ms that SimulationUpdate expects.
  Loop() { simulation.SetSimulationFramesPerSecond(20); }
  std::string Frame() {
    calls.clear();
    simulation.SimulateOneFrame();
    return calls;
  }
};

TEST_F(Loop, FinishesEachPassBeforeTheNext) {
  EXPECT_EQ(Frame(), "");
  EXPECT_EQ(simulation.frameHashValue(), 0xcbf29ce484222325u);
  simulation.AddFrameHandler(&a);
  for (auto* participant : {&b, &c}) {
    simulation.AddSimulant(participant);
    simulation.AddHashContributor(participant);
  }
  EXPECT_EQ(Frame(), "a< b1 c1 b2 c2 b3 c3 a> b# c# ");
  // b and c each add 1 to the starting value, so its end changes from 325 to 327.
  EXPECT_EQ(simulation.frameHashValue(), 0xcbf29ce484222327u);
  EXPECT_EQ(simulation.SimulationFrame(), 2);
}

TEST_F(Loop, SkipsTheHandlerAfterOneThatRemovesItself) {
  for (auto* handler : {&a, &b, &c}) simulation.AddFrameHandler(handler);
  a.actsOn = "<";
  a.act = [&] { simulation.RemoveFrameHandler(&a); };
  // When a leaves, b moves to its place and the loop goes on with c. So b gets an end without a
  // beginning, and a gets no end.
  EXPECT_EQ(Frame(), "a< c< b> c> ");
}

TEST_F(Loop, AddsSimulantsBeforeThePassesAndRemovesThemAfterwards) {
  simulation.AddFrameHandler(&c);
  c.actsOn = "<";
  c.act = [&] {
    // Without this, c would add a again in the next frame.
    c.actsOn.clear();
    simulation.AddSimulant(&a);
  };
  a.actsOn = "2";
  a.act = [&] {
    simulation.AddSimulant(&b);
    simulation.RemoveSimulant(&a);
    EXPECT_TRUE(simulation.SimulantPendingRemoval(&a));
  };
  // a still finishes its passes and is itself in the list of one that it cleans up. b has to wait
  // for the next frame.
  EXPECT_EQ(Frame(), "c< a1 a2 a3 a-1 ax c> ");
  EXPECT_FALSE(simulation.SimulantPendingRemoval(&a));
  EXPECT_EQ(Frame(), "c< b1 b2 b3 c> ");
}

TEST_F(Loop, RunsASimulantThatWasRemovedBeforeItJoined) {
  b.actsOn = "2";
  b.act = [&] {
    b.actsOn.clear();
    simulation.AddSimulant(&a);
    simulation.RemoveSimulant(&a);
  };
  simulation.AddSimulant(&b);
  // The removal does not cancel the pending addition: a is told that it was removed, yet joins in
  // the next frame.
  EXPECT_EQ(Frame(), "b1 b2 b3 b-1 ax ");
  EXPECT_EQ(Frame(), "b1 a1 b2 a2 b3 a3 ");
}

}  // namespace
}  // namespace lockstep
