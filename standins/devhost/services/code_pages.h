#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace devhost {

class ServiceTable;

/// Lends out the conversion tables of the script groups, which it derives from Windows' code pages.
class CodePages {
public:
    void AddServices(ServiceTable& services);

    /// The groups whose tables have not been given back.
    [[nodiscard]] size_t CountLoans() const { return loans_.size(); }

private:
    struct Tables {
        explicit Tables(uint32_t code_page);

        std::vector<uint8_t> to_uni;
        std::vector<uint8_t> from_uni;
    };
    struct Loan {
        Loan(uint32_t mac_code_page, uint32_t ansi_code_page) : mac(mac_code_page), ansi(ansi_code_page) {}

        Tables mac;
        Tables ansi;
        int32_t borrowers = 0;
    };

    /// Null for a group that Windows has no code page for.
    const Loan* Lend(int64_t script_group);
    void TakeBack(int64_t script_group);

    std::map<int64_t, Loan> loans_;
};

}  // namespace devhost
