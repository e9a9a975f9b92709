#include "servers/small_talk.h"

#include <array>
#include <map>

#include "core/letters.h"

namespace {

// By these a topic is recognised. The first that is found counts.
constexpr struct {
  std::string_view words;
  Topic topic;
} Signs[] = {
    {" good to see", Topic::Hello},  {" nice to see", Topic::Hello},  {" bye", Topic::Bye},
    {" goodbye", Topic::Bye},        {" good night", Topic::Bye},     {" see you", Topic::Bye},
    {" see ya", Topic::Bye},         {" cya ", Topic::Bye},           {" gotta go", Topic::Bye},
    {" have to go", Topic::Bye},     {" tschüs", Topic::Bye},         {" tschau", Topic::Bye},
    {" ciao", Topic::Bye},           {" gute nacht", Topic::Bye},     {" muss los", Topic::Bye},
    {" muss weg", Topic::Bye},       {" bis bald", Topic::Bye},       {" bis dann", Topic::Bye},
    {" bis morgen", Topic::Bye},     {" bis später", Topic::Bye},     {" bis nachher", Topic::Bye},
    {" mach s gut", Topic::Bye},     {" machs gut", Topic::Bye},      {" macht s gut", Topic::Bye},
    {" sei dank", Topic::Anything},  {" no thank", Topic::Anything},  {" nein danke", Topic::Anything},
    {" thank", Topic::Thanks},       {" thx", Topic::Thanks},         {" ty ", Topic::Thanks},
    {" danke", Topic::Thanks},       {" dank ", Topic::Thanks},       {" merci", Topic::Thanks},
    {" hello", Topic::Hello},        {" hi ", Topic::Hello},          {" hey", Topic::Hello},
    {" good morning", Topic::Hello}, {" good evening", Topic::Hello}, {" how are you", Topic::Hello},
    {" hallo", Topic::Hello},        {" moin", Topic::Hello},         {" servus", Topic::Hello},
    {" grüß", Topic::Hello},         {" guten tag", Topic::Hello},    {" guten morgen", Topic::Hello},
    {" guten abend", Topic::Hello},  {" wie geht", Topic::Hello},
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
  for (const auto& sign : Signs)
    if (words.find(sign.words) != words.npos) return sign.topic;
  return Topic::Anything;
}

const std::vector<std::string_view>& LinesOn(Topic topic, bool inGerman) { return Lines.at(topic)[inGerman]; }
