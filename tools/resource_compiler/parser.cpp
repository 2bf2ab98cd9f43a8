/*
 * Builds the tree of statements from a source and the files it includes. ParseStatements and
 * ParseStatement call each other for nested blocks, while Include goes back to ParseFile with the
 * same Parser, so one depth counter covers blocks and files together. Both parsing methods stop in
 * front of a closing brace and leave it to the caller. Errors are thrown and end the whole parse.
 */
#include "resource_compiler/parser.h"

#include "resource_compiler/lexer.h"

namespace resource_compiler {
namespace {

/// How deep blocks and included files may lie in each other. The limit also ends a file that includes itself.
constexpr int kMaxDepth = 32;

class Parser {
public:
    explicit Parser(const FileReader& read_file) : read_file_(read_file) {}

    std::vector<Statement> ParseFile(const std::string& path, const Location& wanted_at) {
        const std::optional<std::string> source = read_file_(path);
        if (!source) throw SourceError(wanted_at, "cannot read " + path);
        Lexer lexer(*source, path);
        std::vector<Statement> statements = ParseStatements(lexer);
        // Parsing also stops at a closing brace. At file level no block is open, so anything left
        // over is a stray one.
        if (lexer.Peek() != Lexer::kEnd) throw SourceError(lexer.Where(), "there is no block to close");
        return statements;
    }

private:
    static bool AtEndOfBlock(Lexer& lexer) { return lexer.Peek() == Lexer::kEnd || lexer.Peek() == '}'; }
    static bool TakeEndOfStatement(Lexer& lexer) { return lexer.Take('\n') || lexer.Take(';'); }

    std::vector<Statement> ParseStatements(Lexer& lexer) {
        // The outermost file already counts as one level. The counter is not restored on a throw,
        // since the Parser is then given up.
        if (++depth_ > kMaxDepth) throw SourceError(lexer.Where(), "blocks or includes nest too deeply");
        std::vector<Statement> statements;
        while (!AtEndOfBlock(lexer)) {
            if (TakeEndOfStatement(lexer)) continue;
            Statement statement = ParseStatement(lexer);
            if (statement.Keyword() == "include") {
                // The statements take the place of the include, so one inside a block adds to that
                // block.
                for (Statement& included : Include(statement)) statements.push_back(std::move(included));
            } else {
                statements.push_back(std::move(statement));
            }
        }
        --depth_;
        return statements;
    }

    Statement ParseStatement(Lexer& lexer) {
        Statement statement(lexer.Where());
        // A closing brace ends the statement without being taken, so the last statement of a block
        // needs no line end.
        while (!AtEndOfBlock(lexer) && !TakeEndOfStatement(lexer)) {
            if (lexer.Take('{')) {
                statement.SetBlock(ParseStatements(lexer));
                if (!lexer.Take('}')) statement.Fail("the block is never closed");
                // A block is the last part of its statement. Whatever follows the brace, even on
                // the same line, starts a new one.
                break;
            }
            Value value = lexer.TakeValue();
            if (lexer.Take('=')) {
                statement.AddField(value.Word(), lexer.TakeValue());
            } else {
                statement.AddArgument(std::move(value));
            }
        }
        return statement;
    }

    std::vector<Statement> Include(const Statement& include) {
        const std::string& from = include.Where().file;
        // The path is relative to the including file: "menu.txt" included from "ui/main.txt"
        // becomes "ui/menu.txt". Without a separator, npos + 1 wraps to 0 and the prefix is empty.
        const std::string path = from.substr(0, from.find_last_of("/\\") + 1) + include.Argument(0).Text();
        // The include statement is dropped after this, so a later check of the tree could not
        // notice surplus arguments or fields.
        include.CheckAllUsed();
        return ParseFile(path, include.Where());
    }

    const FileReader& read_file_;
    int depth_ = 0;
};

}  // namespace

std::vector<Statement> ParseSource(const std::string& path, const FileReader& read_file) {
    return Parser(read_file).ParseFile(path, {path, 1});
}

}  // namespace resource_compiler
