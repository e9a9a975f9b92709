/*
 * Runs a coroutine that calls one address of the server twenty times, one call after another, and
 * updates a meter and a text after each. When the calls are over it sends the collected lines to
 * the server and asks whether the session is still valid. The popup has a single button, which
 * restarts the client.
 */
#include "app/panels/connection_test.h"

#include "core/log.h"
#include "core/texts.h"
#include "engine/time/clock.h"
#include "engine/time/routine.h"
#include "engine/web/http.h"
#include "session/session.h"
#include "ui/kit/values.h"
#include "webapi/report_requests.h"
#include "webapi/session_requests.h"
#include "webapi/web_api_request.h"

using namespace kit;

namespace {

class ConnectionTest final : public Component {
 public:
  static constexpr int totalTestTimes = 20;
  Ref<Meter> passes;
  Ref<Label> result;

 private:
  void BeforeFirstFrame() override { Start(RunConnectionTest()); }

  Routine RunConnectionTest() {
    const std::string address = WebAPIRequest::Paths().APIUrl + "values";
    std::string report;
    int answers = 0;
    double seconds = 0;  // total time of the answered calls
    for (int pass = 1; pass <= totalTestTimes; ++pass) {
      LogInfo(Format("Internet Test {0} of {1}", pass, totalTestTimes));
      const double begun = SecondsSinceStart();
      const auto reply = engine.Use<Http>().Ask({.address = address});
      const auto done = [reply] { return reply->done; };
      // Waits until the call has ended, answered or not, so the calls do not overlap and slow each
      // other down.
      co_await Until(done);
      const double took = SecondsSinceStart() - begun;
      const std::string line = reply->answered ? Format("Succcess: {0:0}ms", took * 1000)
                                               : Format("Error: {0}  {1:0}ms", reply->message, took * 1000);
      LogInfo(line);
      report += line + "\n";
      // Failed calls are left out of the time, so a long timeout does not distort the average. If
      // two of three calls are answered, in 100 and 200 ms, the text gets 2, 3 and 150.
      if (reply->answered) ++answers, seconds += took;
      passes->have = float(pass);
      result->SetText(answers ? Localised("ConnectionAnswers", answers, pass, Format("{0:0}", seconds * 1000 / answers))
                              : Localised("ConnectionSilent"));
    }
    // With no answer at all there is no point in sending anything, and without a token there is no
    // session to check.
    if (!answers || Session::Now()->sessionToken.empty()) co_return;
    WebTraceMessage::Send("Connectivity Test", report);
    SessionCheckWebRequest::Send(WhileAlive([this](bool isOpen) {
      // Adds a line below the result, which keeps the counts and the average in view.
      result->SetText(result->Text() + "\n" + Localised(isOpen ? "SessionStands" : "SessionIsOver"));
    }));
  }
};

}  // namespace

Ref<Popup> BuildConnectionTest(Site at) {
  auto popup = AddPopup(at, {.title = Localised("ConnectionTest"), .size = {632, 430}, .closable = false});
  const Ref<ConnectionTest> test = popup.AddComponent<ConnectionTest>();
  test->passes = AddMeter(popup, FromTop({0, 122}, {520, 40}), 0, ConnectionTest::totalTestTimes);
  test->result = AddText(popup, FromTop({0, 216}, {540, 110}), "", Lines(Words(26)));
  AddButton(popup, FromBottom({0, 84}, {360, 100}), Localised("ServerStatusButton"), Press::Call)->Does([] {
    Session::Now()->restart();
  });
  return popup;
}
