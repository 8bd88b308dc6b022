// Lists what each identifier of a project means: index BUILD ROOT THREADS > all.txt
//   D usr|kind|name|qualified|file:line|parent usr|overridden usrs (;)      a declaration
//   R file|offset|name|usr[;usr]                                            a place where it is named
#include <clang-c/CXCompilationDatabase.h>
#include <clang-c/Index.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iostream>
#include <map>
#include <mutex>
#include <set>
#include <sstream>
#include <string>
#include <thread>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// Parses the sources named in a compilation database with libclang and prints one record for each
// declaration and each named use found under the project root. Worker threads draw commands from a
// shared counter, and each parsed translation unit gets its own Unit, whose visitor resolves
// cursors to usrs and collects lines in a set. Those sets are merged into Lines under Lock, so a
// header seen by several units is reported once. Root has to be set before the threads start,
// since they read it without locking. The output has no fixed order.
static std::string Text(CXString s) { const char* c = clang_getCString(s); std::string r = c ? c : ""; clang_disposeString(s); return r; }
static std::string Root;
static std::mutex Lock;
static std::unordered_set<std::string> Lines;

struct File { std::string Path; std::string Content; };
// State for one translation unit, used by one thread. Files is keyed by libclang's file handles,
// which mean nothing once that unit is disposed.
struct Unit {
    std::unordered_map<void*, File> Files;
    std::unordered_map<std::string, std::string> Usrs; // usr -> line done
    std::unordered_set<std::string> Out;
    // An empty Path marks a file outside the project or under its build folder, and callers test
    // for that. Root must end in a slash: with "/p/", "/p/src/a.h" becomes "src/a.h" while
    // "/p/build/x.h" stays empty. Outside files are cached too, so each path is resolved once.
    File& Of(CXFile file) {
        auto [at, isNew] = Files.try_emplace(file);
        if (isNew) {
            std::string path = Text(clang_File_tryGetRealPathName(file));
            if (path.empty()) path = Text(clang_getFileName(file));
            if (path.starts_with(Root) && !path.starts_with(Root + "build/")) {
                at->second.Path = path.substr(Root.size());
                std::ifstream in(path, std::ios::binary); std::stringstream s; s << in.rdbuf(); at->second.Content = s.str();
            }
        }
        return at->second;
    }
    // Climbs the semantic parents and puts each name in front, so a method f of B in namespace A
    // gives "A::B::f". Linkage blocks and parents with a parenthesis in their spelling add
    // nothing, but the climb goes on past them.
    static std::string Qualified(CXCursor c) {
        std::string q;
        for (CXCursor p = clang_getCursorSemanticParent(c); !clang_Cursor_isNull(p) && !clang_isTranslationUnit(clang_getCursorKind(p)); p = clang_getCursorSemanticParent(p)) {
            std::string n = Text(clang_getCursorSpelling(p));
            if (clang_getCursorKind(p) == CXCursor_LinkageSpec || n.find('(') != std::string::npos) continue;
            q = n + "::" + q;
        }
        return q + Text(clang_getCursorSpelling(c));
    }
    // Folds a specialization into its template and a constructor or destructor into its class, so
    // that all of them share one usr. The first request for a usr also writes its declaration
    // lines.
    std::string Usr(CXCursor c) {
        if (CXCursor t = clang_getSpecializedCursorTemplate(c); !clang_Cursor_isNull(t)) return Usr(t);
        const CXCursorKind k = clang_getCursorKind(c);
        std::string usr = Text(clang_getCursorUSR(c));
        if (k == CXCursor_Constructor || k == CXCursor_Destructor) {
            CXCursor parent = clang_getCursorSemanticParent(c);
            return Usr(parent);
        }
        if (usr.empty()) return usr;
        if (Usrs.contains(usr)) return usr;
        // Entered before Declare runs, because Declare comes back here for overridden methods.
        Usrs[usr];
        // The definition and the cursor at hand may lie in different files, and each place gets a
        // line. If they are the same place, the set keeps one.
        if (const CXCursor whole = clang_getCursorDefinition(c); !clang_Cursor_isNull(whole)) Declare(whole, usr);
        Declare(c, usr);
        return usr;
    }
    void Declare(CXCursor c, const std::string& usr) {
        const CXCursorKind k = clang_getCursorKind(c);
        CXFile file; unsigned line, column, offset;
        clang_getSpellingLocation(clang_getCursorLocation(c), &file, &line, &column, &offset);
        if (!file) return;
        const std::string path = Of(file).Path;
        if (path.empty()) return;
        std::string over;
        if (k == CXCursor_CXXMethod || k == CXCursor_ConversionFunction) {
            CXCursor* list = nullptr; unsigned n = 0;
            clang_getOverriddenCursors(c, &list, &n);
            // Going through Usr also declares the overridden method, even if nothing else in this
            // unit names it.
            for (unsigned i = 0; i < n; ++i) over += Usr(list[i]) + ";";
            if (list) clang_disposeOverriddenCursors(list);
        }
        CXCursor parent = clang_getCursorSemanticParent(c);
        Out.insert("D\x1f" + usr + "\x1f" + Text(clang_getCursorKindSpelling(k)) + "\x1f" + Text(clang_getCursorSpelling(c)) + "\x1f" +
                   Qualified(c) + "\x1f" + path + ":" + std::to_string(line) + "\x1f" + Text(clang_getCursorUSR(parent)) + "\x1f" + over);
    }
    static bool IsWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }
    // Records a use only if the source text at the location spells the target's name. This drops
    // cursors that libclang places on other text, such as implicit constructor calls.
    void ResolveReference(CXCursor at, CXCursor to) {
        if (clang_Cursor_isNull(to) || clang_isInvalid(clang_getCursorKind(to))) return;
        CXFile file; unsigned line, column, offset;
        clang_getSpellingLocation(clang_getCursorLocation(at), &file, &line, &column, &offset);
        if (!file) return;
        File& f = Of(file);
        if (f.Path.empty()) return;
        size_t end = offset;
        // Steps over the tilde so that the offset points at the class name: "~Foo" at 100 is
        // recorded as Foo at 101.
        if (end < f.Content.size() && f.Content[end] == '~') ++end, ++offset;
        while (end < f.Content.size() && IsWord(f.Content[end])) ++end;
        if (end == offset) return;
        const std::string word = f.Content.substr(offset, end - offset);
        std::string usrs;
        const auto add = [&](CXCursor c) {
            std::string name = Text(clang_getCursorSpelling(c));
            // Constructors of a template may be spelled with their parameters, as in "Foo<T>",
            // while the source word is just "Foo".
            if (const auto k = clang_getCursorKind(c); k == CXCursor_Constructor || k == CXCursor_Destructor || name.find('<') != name.npos) {
                if (name.starts_with("~")) name.erase(0, 1);
                name = name.substr(0, name.find('<'));
            }
            if (name != word) return;
            const std::string usr = Usr(c);
            if (!usr.empty() && usrs.find(usr) == usrs.npos) usrs += (usrs.empty() ? "" : ";") + usr;
        };
        // A call that depends on template parameters may have several candidates, so the record
        // lists the usr of each one whose name matches.
        if (clang_getCursorKind(to) == CXCursor_OverloadedDeclRef)
            for (unsigned i = 0; i < clang_getNumOverloadedDecls(to); ++i) add(clang_getOverloadedDecl(to, i));
        else
            add(to);
        if (usrs.empty()) return;
        Out.insert("R\x1f" + f.Path + "\x1f" + std::to_string(offset) + "\x1f" + word + "\x1f" + usrs);
    }
    static CXChildVisitResult Visit(CXCursor c, CXCursor, CXClientData data) {
        Unit& unit = *static_cast<Unit*>(data);
        CXFile file; unsigned offset;
        clang_getSpellingLocation(clang_getCursorLocation(c), &file, nullptr, nullptr, &offset);
        const CXCursorKind k = clang_getCursorKind(c);
        // Skips outside declarations with all their children, which avoids walking library
        // headers. A declaration whose name is spelled in an outside macro but expanded in a
        // project file is still visited.
        if (file && unit.Of(file).Path.empty() && k != CXCursor_Namespace && clang_isDeclaration(k)) {
            CXFile out; clang_getExpansionLocation(clang_getCursorLocation(c), &out, nullptr, nullptr, nullptr);
            if (!out || unit.Of(out).Path.empty()) return CXChildVisit_Continue;
        }
        if (clang_isDeclaration(k)) unit.ResolveReference(c, c);
        const CXCursor to = clang_getCursorReferenced(c);
        if (!clang_Cursor_isNull(to)) unit.ResolveReference(c, to);
        if (k == CXCursor_OverloadedDeclRef) unit.ResolveReference(c, c);
        return CXChildVisit_Recurse;
    }
};

int main(int, char** argv) {
    Root = argv[2];
    CXCompilationDatabase_Error error;
    CXCompilationDatabase db = clang_CompilationDatabase_fromDirectory(argv[1], &error);
    CXCompileCommands all = clang_CompilationDatabase_getAllCompileCommands(db);
    const unsigned count = clang_CompileCommands_getSize(all);
    const char* only = argv[4] ? argv[4] : "";
    std::atomic<unsigned> next = 0;
    const auto work = [&] {
        // The atomic increment hands each index to exactly one thread.
        for (unsigned i; (i = next++) < count;) {
            CXCompileCommand command = clang_CompileCommands_getCommand(all, i);
            std::vector<std::string> args;
            for (unsigned a = 0, n = clang_CompileCommand_getNumArgs(command); a < n; ++a) {
                std::string arg = Text(clang_CompileCommand_getArg(command, a));
                // Output options are dropped along with their operand: "clang++ -o a.o -c a.cpp"
                // becomes "clang++ a.cpp".
                if (arg == "-o") { ++a; continue; }
                if (arg == "-c" || arg == "--") continue;
                args.push_back(arg);
            }
            const std::string name = Text(clang_CompileCommand_getFilename(command));
            if (name.find(only) == name.npos || args.back().find(".cpp") == args.back().npos) continue;
            // Goes after the first argument, since the FullArgv call expects the compiler's name
            // there. The working directory is passed as an option because the threads share the
            // process's current one.
            args.insert(args.begin() + 1, {"-resource-dir", "/usr/lib/llvm-19/lib/clang/19", "-working-directory=" + std::string(argv[1])});
            std::vector<const char*> list;
            for (const std::string& arg : args) list.push_back(arg.c_str());
            CXIndex index = clang_createIndex(0, 0);
            CXTranslationUnit tu = nullptr;
            // KeepGoing lets parsing continue past fatal errors such as a missing include, so the
            // rest of the unit is still indexed.
            const CXErrorCode code = clang_parseTranslationUnit2FullArgv(index, nullptr, list.data(), int(list.size()), nullptr, 0, CXTranslationUnit_KeepGoing, &tu);
            if (code != CXError_Success || !tu) { std::cerr << "failed " << code << " " << name << "\n"; continue; }
            for (unsigned d = 0, n = clang_getNumDiagnostics(tu); d < n; ++d) {
                CXDiagnostic diagnostic = clang_getDiagnostic(tu, d);
                if (clang_getDiagnosticSeverity(diagnostic) >= CXDiagnostic_Error)
                    std::cerr << Text(clang_formatDiagnostic(diagnostic, clang_defaultDiagnosticDisplayOptions())) << "\n";
                clang_disposeDiagnostic(diagnostic);
            }
            Unit unit;
            // Must finish before the unit is disposed, as cursors point into it. Out holds plain
            // strings and outlives it.
            clang_visitChildren(clang_getTranslationUnitCursor(tu), &Unit::Visit, &unit);
            clang_disposeTranslationUnit(tu);
            clang_disposeIndex(index);
            std::lock_guard lock(Lock);
            Lines.merge(unit.Out);
        }
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < std::stoi(argv[3]); ++i) threads.emplace_back(work);
    // After the joins no thread touches Lines, so it is printed without the lock.
    for (std::thread& thread : threads) thread.join();
    for (const std::string& line : Lines) std::cout << line << "\n";
}
