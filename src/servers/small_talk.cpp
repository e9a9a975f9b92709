#include "servers/small_talk.h"

#include <array>
#include <map>

#include "core/letters.h"

namespace {

// By these a topic is recognised. The first that is found counts.
const std::vector<std::pair<Topic, std::vector<std::string_view>>> Signs = {
    {Topic::Anything, {" i see you ", " you re welcome", " your welcome", " no thank", " nein danke"}},
    {Topic::Hello, {" good to see", " nice to see"}},
    {Topic::Bye, {" bye",        " goodbye",   " good night",   " see you ",        " see ya",
                  " cya ",       " gotta go",  " i have to go", " have a nice day", " have a good day",
                  " tschüs",     " tschau",    " ciao",         " gute nacht",      " muss los ",
                  " bis bald",   " bis dann",  " bis morgen",   " bis später",      " bis nachher",
                  " mach s gut", " machs gut", " macht s gut",  " schönen abend",   " schönen tag"}},
    {Topic::Thanks,
     {" thanks", " thank you", " thx", " ty ", " cheers ", " danke", " vielen dank", " besten dank", " merci "}},
    {Topic::Hello,
     {" hello", " hi ", " hey ", " good morning", " good evening", " how are you", " welcome", " hallo ", " moin",
      " servus", " grüß", " guten tag", " guten morgen", " guten abend", " wie geht s ", " wie gehts ",
      " wie geht es dir", " wie geht es euch", " willkommen"}},
};

// Those on anything suit a question, a boast and a complaint alike, and promise nothing.
const std::map<Topic, std::array<std::vector<std::string_view>, 2>> Lines = {
    {Topic::Newcomer,
     {{{"Welcome!", "Good to see a new face.", "Hello! Ask if you need cards.", "Another sword for us. Welcome!"},
       {"Willkommen!", "Schön, ein neues Gesicht.", "Hallo! Frag, wenn du Karten brauchst.",
        "Ein Schwert mehr für uns!"}}}},
    {Topic::Hello,
     {{{"Hello! Good to see you.", "Well met! All quiet here.", "Hey! Come in, the fire's warm.",
        "Hi! We were just talking about you.", "Hello! All's well on the walls."},
       {"Hallo! Schön, dich zu sehen.", "Sei gegrüßt! Hier ist alles ruhig.", "Hey! Komm rein, das Feuer brennt schon.",
        "Grüß dich! Wir haben gerade von dir gesprochen.", "Hallo! Auf den Mauern ist alles bestens."}}}},
    {Topic::Thanks,
     {{{"You're welcome!", "Any time!", "That's what a clan is for.", "Don't mention it.", "Gladly!"},
       {"Gern geschehen!", "Immer wieder gern!", "Dafür sind wir doch da.", "Nicht der Rede wert.",
        "Ach, kein Problem."}}}},
    {Topic::Bye,
     {{{"See you!", "Take care!", "Safe travels!", "Until next time!", "We'll hold the fort."},
       {"Bis bald!", "Mach's gut!", "Komm gut heim!", "Bis zum nächsten Mal!", "Wir halten hier die Stellung."}}}},
    {Topic::Anything,
     {{{"Now you've got me thinking.",
        "It's never boring with you.",
        "My grandmother always said that.",
        "You couldn't make it up.",
        "That's one for the tavern tonight.",
        "Nobly spoken!",
        "My goat sees it the same way.",
        "Same here.",
        "Let's see what the day brings.",
        "They heard that up on the wall.",
        "Even the crows have gone quiet.",
        "Somebody carve that above the gate!",
        "Good to have you around.",
        "That's this clan for you.",
        "What would the old king say?",
        "I was about to say the same.",
        "Ha! Now I've dropped my bread.",
        "And I thought today would be quiet.",
        "Castle life, eh?",
        "The whole smithy is nodding."},
       {"Jetzt hast du mich ins Grübeln gebracht.",
        "Mit dir wird's nie langweilig.",
        "Das hat meine Oma auch immer gesagt.",
        "Das kann man sich nicht ausdenken.",
        "Das erzähl ich heute Abend in der Schenke.",
        "Edel gesprochen!",
        "Meine Ziege sieht das genauso.",
        "Das geht uns allen so.",
        "Mal sehen, was der Tag noch bringt.",
        "Das hat man bis auf die Mauer gehört.",
        "Sogar die Krähen sind jetzt still.",
        "Das gehört übers Tor gemeißelt!",
        "Schön, dass du da bist.",
        "So ist das eben bei uns.",
        "Was wohl der alte König dazu sagen würde?",
        "Wollte ich auch gerade sagen.",
        "Ha, jetzt ist mir das Brot runtergefallen.",
        "Und ich dachte schon, heute passiert nichts mehr.",
        "Tja, Burgleben eben.",
        "In der Schmiede nicken alle."}}}},
};

// In lower case, with a single space in place of everything between the words, and around them.
std::string WordsOf(std::string_view text) {
  constexpr char Umlaut = '\xC3';  // begins each
  std::string words = " ";
  for (size_t i = 0; i < text.size(); ++i) {
    const char letter = ToLower(text[i]);
    const bool inWord = (letter >= 'a' && letter <= 'z') || letter == Umlaut || (i > 0 && text[i - 1] == Umlaut);
    if (inWord || words.back() != ' ') words += inWord ? letter : ' ';
  }
  return words + " ";
}

}  // namespace

Topic TopicOf(std::string_view message) {
  const std::string words = WordsOf(message);
  for (const auto& [topic, signs] : Signs)
    for (const std::string_view sign : signs)
      if (words.find(sign) != words.npos) return topic;
  return Topic::Anything;
}

const std::vector<std::string_view>& LinesOn(Topic topic, bool inGerman) { return Lines.at(topic)[inGerman]; }
