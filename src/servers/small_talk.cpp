/*
 * Sorts a chat message into a topic by looking for known English and German phrases, and holds the
 * lines that can be said on each topic in both languages. A message is first reduced to plain
 * words, so that punctuation and capitals don't hide a phrase, then compared with the phrases in
 * their listed order. The topic found can be passed on to get the lines, from which the caller
 * picks. Both tables are constant, so calls share no changing state and may come in any order. No
 * message leads to Newcomer: its lines come only when a caller asks for that topic.
 */
#include "servers/small_talk.h"

#include <array>
#include <map>

#include "core/letters.h"

namespace {

// By these a topic is recognised. The first that is found counts.
const std::vector<std::pair<Topic, std::vector<std::string_view>>> Signs = {
    {Topic::Anything, {" i see you ", " you re welcome", " your welcome", " no thank", " nein danke"}},
    {Topic::Hello, {" good to see", " nice to see"}},
    {Topic::Bye,
     {" bye",         " goodbye",       " good night",   " see you ",        " see ya",          " cya ",
      " gn ",         " gotta go",      " i have to go", " have a nice day", " have a good day", " tschüs",
      " tschau",      " ciao",          " gute nacht",   " muss los ",       " muss jetzt los ", " bis bald",
      " bis dann",    " bis morgen",    " bis später",   " bis nachher",     " mach s gut",      " machs gut",
      " macht s gut", " schönen abend", " schönen tag"}},
    {Topic::Thanks,
     {" thanks", " thank you", " thx", " ty ", " cheers ", " danke", " vielen dank", " besten dank", " merci "}},
    {Topic::Hello,
     {" hello", " hi ", " hey ", " good morning", " good evening", " how are you", " welcome", " hallo ", " moin",
      " servus", " grüß", " guten tag", " guten morgen", " guten abend", " wie geht s ", " wie gehts ",
      " wie geht es dir", " wie geht es euch", " willkommen"}},
};

// Those on anything suit a boast, a complaint and bad news alike, and promise nothing.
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
     {{{"You're welcome!", "Any time!", "That's what a clan is for.", "Don't mention it.", "My pleasure!"},
       {"Gern geschehen!", "Immer wieder gern!", "Dafür sind wir doch da.", "Nicht der Rede wert.",
        "Ach, kein Problem."}}}},
    {Topic::Bye,
     {{{"See you!", "Take care!", "Safe travels!", "Until next time!", "We'll hold the fort."},
       {"Bis bald!", "Mach's gut!", "Komm gut heim!", "Bis zum nächsten Mal!", "Wir halten hier die Stellung."}}}},
    {Topic::Question,
     {{{"Good question!", "I've been wondering that myself.", "If only I knew!", "Hard to say.", "That depends.",
        "You've got me there!", "I'd have to sleep on that.", "My goat might know.",
        "Ask three of us and you'll get four answers.", "Now you've got me thinking.", "What would the old king say?"},
       {"Gute Frage!", "Das frage ich mich auch.", "Wenn ich das wüsste!", "Schwer zu sagen.", "Kommt ganz drauf an.",
        "Da fragst du mich was!", "Darüber muss ich erst mal schlafen.", "Vielleicht weiß es meine Ziege.",
        "Frag drei von uns, und du kriegst vier Antworten.", "Jetzt hast du mich ins Grübeln gebracht.",
        "Was wohl der alte König dazu sagen würde?"}}}},
    {Topic::Anything,
     {{{"I know the feeling.", "What a day!", "Good to have you around.", "We're right behind you.", "Words fail me.",
        "That's how it goes sometimes.", "Shoulder to shoulder!", "Chin up, shield up!", "I'll tell the others.",
        "Oh! I didn't see that coming.", "Soup helps with everything.", "My goat is listening, too.",
        "Even the crows have gone quiet.", "Let's see what the day brings."},
       {"Das kenn ich gut.", "Was für ein Tag!", "Schön, dass du da bist.", "Wir stehen hinter dir.",
        "Da fehlen mir die Worte.", "So ist das manchmal.", "Schulter an Schulter!", "Kopf hoch, Schild hoch!",
        "Das erzähl ich den anderen.", "Oh! Damit hab ich nicht gerechnet.", "Suppe hilft immer.",
        "Meine Ziege hört auch zu.", "Sogar die Krähen sind jetzt still.", "Mal sehen, was der Tag noch bringt."}}}},
};

// In lower case, with a single space in place of everything between the words, and around them.
std::string WordsOf(std::string_view text) {
  // In UTF-8, ä, ö, ü and ß take two bytes, of which this is the first.
  constexpr char Umlaut = '\xC3';  // begins each
  std::string words = " ";
  for (size_t i = 0; i < text.size(); ++i) {
    const char letter = ToLower(text[i]);
    // The byte after the first half of an umlaut is no letter from a to z, so it is kept because
    // of its predecessor. Without that, "tschüs" would fall apart and its sign would never match.
    // Digits and apostrophes do separate words: "gn8" yields " gn ", and "Mach's" yields " mach s
    // ".
    const bool inWord = (letter >= 'a' && letter <= 'z') || letter == Umlaut || (i > 0 && text[i - 1] == Umlaut);
    // The text starts with a space, so back() is valid from the first byte on, and leading
    // punctuation adds nothing.
    if (inWord || words.back() != ' ') words += inWord ? letter : ' ';
  }
  // Lets signs that end in a space, such as " hi ", match the last word too. After closing
  // punctuation this makes two spaces, which disturbs no sign.
  return words + " ";
}

}  // namespace

Topic TopicOf(std::string_view message) {
  const std::string words = WordsOf(message);
  // The order decides: "Nice to see you!" also contains " see you ", a sign of Bye, but Hello's
  // earlier entry catches it. Likewise "No thanks" ends at Anything before Thanks is tried. A sign
  // without a space at its end also matches longer words that begin with it.
  for (const auto& [topic, signs] : Signs)
    for (const std::string_view sign : signs)
      if (words.find(sign) != words.npos) return topic;
  // Searches the message itself, since WordsOf drops the question mark. Signs go first, so "How
  // are you?" is Hello.
  return message.find('?') == message.npos ? Topic::Anything : Topic::Question;
}

// English is at index 0, German at 1. A topic without an entry in Lines makes at() throw, so a new
// one needs lines in both languages. The reference stays valid as long as the program runs.
const std::vector<std::string_view>& LinesOn(Topic topic, bool inGerman) { return Lines.at(topic)[inGerman]; }
