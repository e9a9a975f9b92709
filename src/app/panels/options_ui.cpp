/*
 * Builds the options popup and carries out what its controls ask for. Changes to volume and
 * quality take effect at once and go into the store, which is written when the popup is hidden.
 * The rows are laid out from the top and the buttons from the bottom, and some of these depend on
 * the platform, the rules or a support address. Moving to another device is a chain of further
 * popups: a question first, then either a code to read or a field to type one into.
 */
#include "app/panels/options_ui.h"

#include "app/client_settings.h"
#include "app/panels/end_credits_crawl.h"
#include "app/panels/language_switch.h"
#include "app/parts/asks.h"
#include "app/social_manager.h"
#include "app/sound/audio_manager.h"
#include "core/texts.h"
#include "replies/game_version.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/ruleset_requests.h"
#include "webapi/social_requests.h"
#include "webapi/web_address.h"

using namespace kit;

void OptionsUI::WhenCreated() {
  handler = object.AddComponent<PopupHandler>();
  handler->board = [this](Site at) { return Build(at); };
  // The controls below just set values in the store; saving here avoids a write for each step of a
  // slider.
  Listen(handler->hidden, [] { Session::Now()->TheStore().Save(); });
}

void OptionsUI::Show() { handler->Show(); }

int OptionsUI::SupportMessages() const {
  // Without a support address the popup has no support button, so unread messages are not reported
  // either.
  return SupportAddress().empty() ? 0 : engine.Use<Services>().support->Unread();
}

Ref<Popup> OptionsUI::Build(Site at) {
  Session& session = *Session::Now();
  const Ref<OptionsUI> self(*this);
  const ReviewAskCriteriaRules& links = session.metaRuleset->askReviewRuleset;
  SocialManager& social = *SocialManager::Now();
  constexpr float Row = 96;
  // Four rows of 96 on top of 360 make 744 units; the Facebook button adds 100, which is also its
  // distance from the buttons below it.
  auto popup = AddPopup(
      at, {.title = Localised("Options"), .size = {664, 360 + 4 * Row + (social.ShowsFacebook() ? 100.0f : 0)}});

  // The centre of the current row. It moves on by Row after a row is done, and line() and the
  // control beside it both use it.
  float down = 110;
  const auto line = [&](const char* token, const std::string& text) {
    AddPicture(popup, FromTop({-262, down}, {58, 58}), Token(token));
    AddText(popup, FromTop({-130, down}, {190, 40}), text, Left(Title(28)));
  };
  // The pointer to the member lets one function serve both volumes: it reads the slider's start
  // value and later writes the new one.
  const auto volume = [&](const char* token, const char* text, const char* key, float AudioManager::*field) {
    line(token, Localised(text));
    auto slider = AddSlider(popup, FromTop({112, down}, {340, 56}), AudioManager::Now()->*field);
    slider->rect.name = key;
    popup->Listen(slider->changed, [key = std::string(key), field](float value) {
      AudioManager& audio = *AudioManager::Now();
      audio.*field = value;
      Session::Now()->TheStore().Set(key, double(value));
      // The tap sound follows the assignment, so the player hears the level just chosen. Music
      // needs no sample.
      if (field == &AudioManager::sfxVolume) audio.PlayUISound("UI_Tap", 1, false);  // with the new volume
    });
    down += Row;
  };
  volume("Sign Sound", "Sound", "sfxVolume", &AudioManager::sfxVolume);
  volume("Sign Music", "Music", "musicVolume", &AudioManager::musicVolume);
  line("Sign Gear", Localised("Quality"));
  // Without a stored value the level is 1, so the switch starts on.
  auto smooth = AddSwitch(popup, FromTop({226, down}, {112, 56}), session.TheStore().GetInt("QualityLevel", 1) > 0);
  popup->Listen(smooth->toggle->changed, [self](bool on) {
    // Stored for the next start, then applied to the running client.
    Session::Now()->TheStore().Set("QualityLevel", int(on));
    self->engine.Use<ClientSettings>().setQuality(on);
  });

  down += Row;
  line("Sign Speech", Localised("Language"));
  BuildLanguageSwitch(popup, FromTop({112, down}, {340, 68}));

  const auto button = [&](int index, int count, float up, const std::string& text, Press press, auto action) {
    // Shares 600 units among the buttons with gaps of 16. Two are 292 wide with centres at -154
    // and 154; a single one takes the full width.
    const float wide = (600 - 16 * float(count - 1)) / float(count);
    const float x = (float(index) - float(count - 1) / 2) * (wide + 16);
    auto made = AddButton(popup, FromBottom({x, up}, {wide, 84}), text, press);
    made->Does(std::move(action));
    return made;
  };
  if (social.ShowsFacebook()) {
    // A function rather than a value, because the caption and the action must follow the state as
    // it changes while the popup is open.
    const auto signedIn = [services = &engine.Use<Services>()] { return services->friends->SignedIn(); };
    const Ref<PushButton> friends = button(0, 1, 290, "", Press::Offer, [&social, signedIn] {
      signedIn() ? social.CallFBLogout() : social.CallFBLogin();
    });
    friends->rect.name = "Facebook";
    const auto refresh = [=] { friends->text = Localised(signedIn() ? "DisconnectFacebook" : "ConnectToFacebook"); };
    refresh();
    friends->Listen(social.changed, refresh);
  }
  const bool helps = !SupportAddress().empty();
  // Takes the whole row when there is no support button to share it with.
  button(0, helps ? 2 : 1, 190, Localised("NewPhone"), Press::Offer, [self] { self->ShowDeviceLinkOptions(); });
  if (helps) {
    auto help = button(1, 2, 190, Localised("Support"), Press::Offer, [self] { self->SupportClick(); });
    AddBadge(help, OnCorner(Anchor::TopRight, {38, 38}, {-8, -8}), SupportMessages());
  }
  // Pages without an address in the rules are left out.
  struct Page {
    const char* name;
    std::string address;
  };
  std::vector<Page> pages{{"PrivacyPolicy", links.privacyPolicyLink}, {"TermsOfService", links.TOSLink}};
  std::erase_if(pages, [](const Page& page) { return page.address.empty(); });
  // One more than the pages, for the credits button, which comes first. If one of the two
  // addresses is missing, two buttons share the row.
  const int count = int(pages.size()) + 1;
  button(0, count, 90, Localised("Credits"), Press::Quiet, [self] { OpenPopup(self->engine, BuildCredits); });
  for (int i = 1; i < count; ++i)
    button(i, count, 90, Localised(pages[size_t(i - 1)].name), Press::Quiet,
           [self, address = pages[size_t(i - 1)].address] { self->Open(address); });
  AddText(popup, FromBottom({0, 32}, {600, 24}), std::string("v") + GameVersion, Words(18, tint::Muted));
  return popup;
}

void OptionsUI::Open(const std::string& address) { engine.Use<ClientSettings>().openAddress(address); }

void OptionsUI::SupportClick() {
  // Ignores further taps for one second, so that a double tap does not open two mails.
  if (Time().unscaled < supportButtonLockUntil) return;
  supportButtonLockUntil = Time().unscaled + 1;
  const Player& player = Mine();
  // The name alone may not tell support who is writing, so the hash of the player's ID goes with
  // it.
  const std::string who = player.DisplayName + " (" + player.PlayerIDHash + ")";
  const std::string subject = "Customer Support Request From: " + who,
                    body = "Player: " + who + " \n" + std::string(50, '-') + "\nPlease describe your issue...\n\n";
  // Subject and body are escaped because spaces, line breaks or an & in a name would otherwise
  // break the address.
  Open("mailto:" + SupportAddress() + "?subject=" + WebAddress::Escape(subject) + "&body=" + WebAddress::Escape(body));
}

// ---- Moving to another device

void OptionsUI::ShowDeviceLinkOptions() {
  linking = OpenPopup(engine, BuildQuestion,
                      Question{.title = Localised("NewPhone"),
                               .text = Localised("NewPhoneQuestion"),
                               .yes = Localised("NewPhoneThisIsNew"),
                               .no = Localised("NewPhoneThisIsOld")},
                      [self = Ref<OptionsUI>(*this)](bool isNew) {
                        // The new device has to enter a code; the old one requests it from the
                        // server and shows it when the reply comes.
                        if (isNew) return self->AskForDeviceLink();
                        GenerateDeviceLinkWebRequest::Send(
                            self->WhileAlive([self](const std::string& link) { self->GotDeviceLinkString(link); }), {});
                      });
}

void OptionsUI::GotDeviceLinkString(const std::string& deviceLink) {
  // The builder refers to deviceLink without copying it, so it has to run before this function
  // returns.
  linking = OpenPopup(engine, [&](Site at) {
    auto popup = AddPopup(at, {.title = Localised("NewPhone"), .size = {632, 360}});
    AddText(popup, FromTop({0, 120}, {540, 70}), Localised("NewPhoneCode"), Lines(Words(26)));
    AddText(popup, FromTop({0, 230}, {560, 90}), deviceLink, Title(74));
    return popup;
  });
}

void OptionsUI::AskForDeviceLink() {
  linking = OpenPopup(engine, [](Site at) {
    auto popup = AddPopup(at, {.title = Localised("NewPhone"), .size = {632, 490}, .place = {0, 220}});
    AddText(popup, FromTop({0, 130}, {540, 100}), Localised("NewPhoneGivesUp"), Lines(Words(26)));
    const Ref<kit::TextField> field = AddField(popup, FromTop({0, 240}, {540, 84}), Localised("NewPhoneEnter"), 16);
    const Ref<PushButton> ok = AddButton(popup, FromBottom({0, 84}, {360, 100}), Localised("Ok"), Press::Call);
    const auto link = [field, ok] {
      // The enter key comes here too, whatever the button's state, so an empty field or a request
      // still under way has to be caught here.
      if (field->input->Text().empty() || ok->busy) return;
      Asker asker = Asks(*ok);
      // A refused code is reported at the field, and the popup stays open for another try.
      asker.refused = field->WhileAlive([field](const std::string& why) { field->Refuse(why); });
      LinkDeviceWebRequest::Send(field->input->Text(), std::move(asker));
    };
    ok->Does(link);
    popup->Listen(field->input->entered, [link](const std::string&) { link(); });
    return popup;
  });
  // Needs the finished popup, so it has to come after OpenPopup() has returned it.
  linking->object.FindBelow<kit::TextField>()->input->Focus();
}
