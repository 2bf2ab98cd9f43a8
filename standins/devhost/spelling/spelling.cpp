/*
 * Walks an attached text word by word, asks for a replacement of what the built-in list lacks, and
 * suggests similar words from that list. `Run` needs a text from `Attach` and a `prompt`; it then
 * lets `CorrectNextWord` reread the text and carry an offset forward until nothing unknown is left
 * or the prompt gives no answer. Suggestions take a separate path: `PrepareAlternatives` fills a
 * queue from `AlternativesTo`, and `NextAlternative` hands out one word per call.
 */
#include "devhost/spelling/spelling.h"

#include <algorithm>
#include <cwctype>
#include <numeric>
#include <sstream>

#include "devhost/service_table.h"

namespace devhost {
namespace {

constexpr wchar_t kWords[] =
    L"a about account address after again all also amount an and another any april are as at august average "
    L"back balance be because been before between big black blue both box brown but buy by call can cell "
    L"chair "
    L"change check city column come cost could count customer date day december delivery desk did discount "
    L"do "
    L"does done down drag drop due each end every february few field find first for friday from get give go "
    L"good "
    L"green gross had has have he her here high his hour how i if in income into invoice is it item its "
    L"january "
    L"july june just keep lamp large last left less like line list long look low made make many march may me "
    L"monday month more most much must my name need net new next no not note november now number october of "
    L"off "
    L"old on once one only open or order other our out over page paid part pay payment people please price "
    L"product profit quantity quarter rate receipt receive received record red report right row sales same "
    L"saturday second see sell send sent separate september she sheet shelf should small so sold some "
    L"spelling "
    L"still stock stool sum sunday supplier table take tax text than thank that the their them then there "
    L"these "
    L"they third this those three thursday time to today tomorrow too total tuesday two type under unit "
    L"until up "
    L"us use value very want was we wednesday week well were what when where which white who why will with "
    L"word "
    L"work would write year yellow yes yesterday you your";

constexpr size_t kMostSlips = 2;

/// How many letters have to be added, taken away or replaced. The same letters in another order are one slip.
size_t SlipsBetween(std::wstring_view first, std::wstring_view second) {
    // An edit distance would count swapped letters twice: `form` for `from` is one slip here, but
    // two replacements below. The test minds case, so `teh` is one slip from `the`, while `Teh`
    // falls through to the table and gets two.
    if (first != second && std::ranges::is_permutation(first, second)) return 1;
    // One row of the edit distance table is enough: entry i is the distance from the letters of
    // `first` read so far to the first i letters of `second`. It is overwritten in place, so
    // `diagonal` keeps the old value that the next entry needs.
    std::vector<size_t> row(second.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (const wchar_t letter : first) {
        size_t diagonal = row[0]++;
        for (size_t i = 1; i < row.size(); ++i) {
            const size_t replaced = diagonal + (std::towlower(letter) != std::towlower(second[i - 1]));
            diagonal = row[i];
            row[i] = std::min({replaced, row[i] + 1, row[i - 1] + 1});
        }
    }
    return row.back();
}

// False for an empty word, which has no small letter; `FindUnknownWord` relies on this when it
// starts on a space. `Vat` is prose, `VAT` and `B2b` are not.
bool IsProse(std::wstring_view word) {
    return std::ranges::all_of(word, ::IsCharAlphaW) && std::ranges::any_of(word, ::IsCharLowerW);
}

}  // namespace

Spelling::Spelling() {
    std::wistringstream words(kWords);
    for (std::wstring word; words >> word;) known_.insert(known_.end(), word);
}

void Spelling::AddServices(ServiceTable& services) {
    services.AddWide(Service::kGetSpellChecker, [this](WideServiceRecord& record) {
        record.main.handle = static_cast<IHostSpellChecker*>(this);
    });
}

// A null bridge detaches the text. Until then another one is refused, even if it is the same.
bool Spelling::Attach(INLSAPISpellCheckerComBridge* bridge) {
    if (bridge && text_) return false;
    text_ = bridge;
    return true;
}

std::wstring Spelling::Read(uint32_t first, uint32_t last) const {
    // The bounds may include the last character: 0 to 4 are five characters, with the closing zero
    // six, which is `last + 2`. The size is passed on in bytes.
    std::vector<wchar_t> buffer(size_t{last} + 2);
    text_->GetText(first, last, buffer.data(), static_cast<uint32_t>(buffer.size() * sizeof(wchar_t)));
    return buffer.data();
}

// The result points into `text`, which has to outlive it. An offset past the end finds nothing.
std::wstring_view Spelling::FindUnknownWord(std::wstring_view text, size_t offset) const {
    for (auto start = text.begin() + std::min(offset, text.size()); start != text.end();) {
        const auto end = std::find_if_not(start, text.end(), ::IsCharAlphaNumericW);
        const std::wstring_view word(start, end);
        if (IsProse(word) && !known_.contains(word) && !ignored_.contains(word)) return word;
        start = std::find_if(end, text.end(), ::IsCharAlphaNumericW);
    }
    return {};
}

void Spelling::Run() {
    if (!text_ || !prompt) return;
    text_->BeginCheck();
    for (size_t offset = 0; CorrectNextWord(offset);) {
    }
    text_->EndCheck(true);
}

bool Spelling::CorrectNextWord(size_t& offset) {
    uint32_t first = 0;
    uint32_t last = 0;
    // Asked for anew each time, since a replacement may have changed the length.
    text_->GetTextBounds(&first, &last);
    const std::wstring text = Read(first, last);
    const std::wstring_view word = FindUnknownWord(text, offset);
    if (word.empty()) return false;

    // Counted from both ends, which suits a text whichever way it numbers its characters.
    offset = word.data() - text.data();
    // In `a teh b` the word has offset 2 and length 3. Bounds of 0 and 7 become 2 and 5; bounds of
    // 1 and 7 become 3 and 5.
    first += static_cast<uint32_t>(offset);
    last -= static_cast<uint32_t>(text.size() - offset - word.size());
    text_->SelectRange(first, last);
    const std::optional<std::wstring> answer = prompt(std::wstring(word));
    if (!answer) return false;
    // The same word as an answer keeps the text as it is, and an empty one deletes the word. The
    // answer is then passed over, so an unknown replacement is not questioned again.
    if (*answer != word) text_->ReplaceText(answer->c_str(), first, last);
    offset += answer->size();
    return true;
}

bool Spelling::CheckRange(uint32_t first, uint32_t last) {
    // False without a text, which `CheckAll` relies on.
    return text_ && FindUnknownWord(Read(first, last), 0).empty();
}

bool Spelling::CheckAll() {
    uint32_t first = 0;
    uint32_t last = 0;
    if (text_) text_->GetTextBounds(&first, &last);
    return CheckRange(first, last);
}

std::vector<std::wstring> Spelling::AlternativesTo(const std::wstring& word) const {
    std::vector<std::wstring> found;
    // One pass per distance puts the nearest first without sorting. Starting at one leaves out the
    // word itself, as `The` is at no distance from `the`.
    for (size_t slips = 1; slips <= kMostSlips; ++slips) {
        for (std::wstring known : known_) {
            if (SlipsBetween(word, known) != slips) continue;
            if (::IsCharUpperW(word[0])) ::CharUpperBuffW(known.data(), 1);
            found.push_back(std::move(known));
        }
    }
    return found;
}

void Spelling::PrepareAlternatives(const wchar_t* word, bool /*flag*/) {
    const std::vector<std::wstring> found = AlternativesTo(word);
    alternatives_.assign(found.begin(), found.end());
}

bool Spelling::NextAlternative(wchar_t* buffer, uint32_t buffer_size) {
    // The size comes in bytes. Eight bytes have room for four characters, so `again` is cut to
    // `aga` and a closing zero. Without room for one character the queue stays as it is.
    const size_t room = buffer_size / sizeof(wchar_t);
    if (alternatives_.empty() || room == 0) return false;
    buffer[alternatives_.front().copy(buffer, room - 1)] = 0;
    alternatives_.pop_front();
    return true;
}

}  // namespace devhost
