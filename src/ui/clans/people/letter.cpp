#include "ui/clans/people/letter.h"

#include "app/clan_connection.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "ui/clans/people/member_row.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"

using namespace kit;

Ref<Popup> BuildLetter(Site at, const std::string& to) {
  constexpr float Raised = 180;  // above the keyboard
  auto popup = AddPopup(at, {.title = Localised("WriteLetter"), .size = {660, 470}, .place = {0, Raised}});
  constexpr float High = 208;  // six lines
  auto field = AddField(popup, FromTop({0, 190}, {580, High}), Localised("LetterHint"));
  field->tallest = High, field->text->size = 26;
  field->input->Focus();
  AddButton(popup, FromBottom({0, 86}, {400, 100}), Localised("Send"), Press::Call)
      ->Does([to, input = field->input, paper = Ref<kit::TextField>(*field), sheet = Ref<Popup>(*popup)] {
        const std::string& text = input->Text();
        if (text.find_first_not_of(" \t\n") == text.npos) return paper->Refuse(Localised("MessageEmptyContents"));
        const Session& session = *Session::Now();
        ClanMessage letter;
        letter.messageType = ClanMessageType::SendClanMessage;
        letter.MessageText = text;
        letter.MessageHeader =
            Localised("MessageTitle", RankName(RankIn(*session.playerClan, session.player->PublicProfileID)),
                      session.player->DisplayName);
        letter.TargetPlayerId = to;
        if (ClanConnection::Now()->SayToClan(letter)) Say(sheet->engine, Localised("MessageSent")), sheet->Close();
      });
  return popup;
}
