/*
 * Builds the popup for writing to one member or the whole clan, and sends the letter. A tap on the
 * button checks the text, then passes through IfRanksStillHold before SendLetter hands a
 * ClanMessage to the clan connection. The popup closes when that succeeds; otherwise it stays,
 * with the text still in it.
 */
#include "ui/clans/people/letter.h"

#include "app/clan_connection.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/people/standing.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"

using namespace kit;

static bool SendLetter(const std::string& to, const std::string& text) {
  // The header carries the sender's rank as it is at sending. The player must be in a clan here.
  const ClanRank rank = RankIn(*Session::Now()->playerClan, Mine().PublicProfileID);
  ClanMessage letter;
  letter.messageType = ClanMessageType::SendClanMessage;
  letter.MessageText = text;
  letter.MessageHeader = Localised("MessageTitle", RankName(rank), Mine().DisplayName);
  letter.TargetPlayerId = to;
  return ClanConnection::Now()->SayToClan(letter);
}

Ref<Popup> BuildLetter(Site at, const std::string& to) {
  constexpr float Raised = 180;  // above the keyboard
  auto popup = AddPopup(at, {.title = Localised("WriteLetter"), .size = {660, 470}, .place = {0, Raised}});
  CloseUnlessOfficer(*popup, to);
  constexpr float High = 208;  // six lines
  auto field = AddField(popup, FromTop({0, 190}, {580, High}), Localised("LetterHint"));
  field->tallest = High, field->text->size = 26;
  field->input->Focus();
  AddButton(popup, FromBottom({0, 86}, {400, 100}), Localised("Send"), Press::Call)
      ->Does([to, paper = Ref<kit::TextField>(*field), sheet = Ref<Popup>(*popup)](PushButton& send) {
        const std::string text = paper->input->Text();
        if (text.find_first_not_of(" \t\n") == text.npos) return paper->Refuse(Localised("MessageEmptyContents"));
        // Text and recipient are copied, and `sheet` is tested after sending, because the popup
        // may have closed before the check lets the letter go.
        IfRanksStillHold(send, to, [to, text, sheet, &engine = send.engine] {
          if (!SendLetter(to, text)) return;
          Say(engine, Localised("MessageSent"));
          if (sheet) sheet->Close();
        });
      });
  return popup;
}
