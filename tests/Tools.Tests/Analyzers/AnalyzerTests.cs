using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;
using Orvane.Analyzers;

namespace Orvane.Tools.Tests;

/// <summary>
/// Tests the rules that the compiler checks in the code of this project. Each test compiles a class with one more
/// member, and returns the number of the broken rule. In that class, "kept" is a field and "Kept" a property with an
/// object of the scene, and "Buy" is a method with the parameters (int, string, bool = false).
/// </summary>
public sealed class AnalyzerTests
{
    // No rule is broken.
    private const string? Allowed = null;

    private const string DestroyedObjectIsNotNull = "ORV001";
    private const string MissingBaseCall = "ORV002";
    private const string MissingBraces = "ORV003";
    private const string WrongCallbackArguments = "ORV005";
    private const string WrongPrefix = "ORV006";
    private const string WrongTestName = "ORV007";
    private const string AbsentTextWithoutKey = "ORV009";

    private static readonly MetadataReference[] References =
    [
        MetadataReference.CreateFromFile(typeof(object).Assembly.Location),
        MetadataReference.CreateFromFile(
            Path.Combine(Path.GetDirectoryName(typeof(object).Assembly.Location)!, "System.Runtime.dll")
        ),
        MetadataReference.CreateFromFile(typeof(Component).Assembly.Location),
    ];

    /// <summary>
    /// An object of the scene may have been destroyed since it was stored, but a destroyed object is not null. Here,
    /// the field "kept", the property "Kept" and an array store such objects.
    /// </summary>
    [Theory]
    [InlineData("void M() => kept?.Destroy();", DestroyedObjectIsNotNull)]
    [InlineData("bool M() => kept != null;", DestroyedObjectIsNotNull)]
    [InlineData("bool M() => Kept is not null;", DestroyedObjectIsNotNull)]
    [InlineData("bool M(SceneObject[] all) => all[0] is { Active: true };", DestroyedObjectIsNotNull)]
    [InlineData("object M() => kept ??= Owner;", DestroyedObjectIsNotNull)]
    // These methods treat a destroyed object as missing.
    [InlineData("void M() => kept.OrNull()?.Destroy();", Allowed)]
    [InlineData("bool M() => kept.Exists();", Allowed)]
    // Two objects can be compared with each other.
    [InlineData("bool M() => kept == Owner;", Allowed)]
    // This object has not been stored, so it can't have been destroyed since then.
    [InlineData("bool M() => Owner.FindChild(\"a\") != null;", Allowed)]
    public async Task A_stored_object_must_not_be_compared_with_null(string member, string? brokenRule) =>
        Assert.Equal(brokenRule, await FindBrokenRule(member, new PresenceAnalyzer()));

    /// <summary>
    /// The engine calls hooks such as "OnFrame" and "OnShown". Without the call of the base method, the code of the
    /// base classes would not run.
    /// </summary>
    [Theory]
    [InlineData("protected override void OnFrame() { }", MissingBaseCall)]
    [InlineData("protected override void OnFrame() => base.OnShown();", MissingBaseCall)]
    [InlineData("protected override void OnFrame() => base.OnFrame();", Allowed)]
    // This method is not a hook.
    [InlineData("public override string ToString() => \"\";", Allowed)]
    public async Task A_method_that_overrides_a_hook_must_call_its_base(string member, string? brokenRule) =>
        Assert.Equal(brokenRule, await FindBrokenRule(member, new BaseCallAnalyzer()));

    /// <summary>
    /// A callback finds its method by name, so the compiler can't check the arguments. Here, the method is "Buy(int id,
    /// string name, bool quick = false)".
    /// </summary>
    [Theory]
    [InlineData("new Callback(this, nameof(Buy), 1, \"a\")", Allowed)]
    [InlineData("new Callback(this, nameof(Buy), 1)", WrongCallbackArguments)] // The name is missing.
    [InlineData("new Callback(this, nameof(Buy), \"a\", 1)", WrongCallbackArguments)] // The order is wrong.
    [InlineData("new Callback(this, nameof(Buy), null, \"a\")", WrongCallbackArguments)] // An int can't be null.
    [InlineData("new Callback(this, nameof(Buy), 1, \"a\", true, 0)", WrongCallbackArguments)] // One is too many.
    [InlineData("new Callback(Owner, nameof(Buy), 1, \"a\")", WrongCallbackArguments)] // Owner has no method Buy.
    public async Task A_callback_must_have_the_arguments_of_its_method(string callback, string? brokenRule) =>
        Assert.Equal(brokenRule, await FindBrokenRule($"object M() => {callback};", new CallbackAnalyzer()));

    /// <summary>
    /// A callback of the method "Buy" needs a number and a text. Here, "M" calls "Create", which creates the callback.
    /// </summary>
    [Theory]
    // "Create" passes the number 1 and the text from "M".
    [InlineData(
        """
            object M() => Create(nameof(Buy), "a");
            Callback Create(string method, string name) => new(this, method, 1, name);
            """,
        Allowed
    )]
    // The text is missing.
    [InlineData(
        """
            object M() => Create(nameof(Buy));
            Callback Create(string method) => new(this, method, 1);
            """,
        WrongCallbackArguments
    )]
    public async Task The_arguments_are_also_checked_if_another_method_creates_the_callback(
        string members,
        string? brokenRule
    ) => Assert.Equal(brokenRule, await FindBrokenRule(members, new CallbackAnalyzer()));

    /// <summary>The analyzer follows all calls of such a method, which must not lead to an endless loop.</summary>
    [Fact]
    public async Task The_arguments_are_also_checked_if_the_method_that_creates_the_callback_calls_itself()
    {
        // The method "Buy" needs a number and a text, but this callback has no arguments.
        const string Members = """
            object M() => Create(nameof(Buy), 1);
            Callback Create(string method, int n) => n > 0 ? Create(method, 0) : new(this, method);
            """;

        Assert.Equal(WrongCallbackArguments, await FindBrokenRule(Members, new CallbackAnalyzer()));
    }

    /// <summary>
    /// The method "Buy" needs a number and a text. "Load" gets a callback of it, and passes arguments when it runs the
    /// callback. "CallbackArguments" names their types. They replace the first arguments that the callback already has.
    /// </summary>
    [Theory]
    // "Load" passes a number, which replaces the 0. The text "a" stays.
    [InlineData("typeof(int)", "new(this, nameof(Buy), 0, \"a\")", Allowed)]
    // "Load" passes both arguments.
    [InlineData("typeof(int), typeof(string)", "new(this, nameof(Buy))", Allowed)]
    // "Load" passes both in the wrong order.
    [InlineData("typeof(string), typeof(int)", "new(this, nameof(Buy))", WrongCallbackArguments)]
    public async Task A_callback_can_get_its_first_arguments_when_it_runs(
        string passedTypes,
        string callback,
        string? brokenRule
    )
    {
        string members = $$"""
            void M() => Load({{callback}});
            void Load([CallbackArguments({{passedTypes}})] Callback onLoaded) { }
            """;

        Assert.Equal(brokenRule, await FindBrokenRule(members, new CallbackAnalyzer()));
    }

    /// <summary>This rule applies only to the code of the game, and not to tests.</summary>
    [Theory]
    // Whole numbers have the prefix "i", texts "str", and objects "v".
    [InlineData("void M() { int row = 1; }", WrongPrefix)]
    [InlineData("void M() { int iRow = 1, i = 2; SceneObject vOwner = Owner; }", Allowed)]
    [InlineData("void M(string name) { }", WrongPrefix)]
    // Parameters of public methods need no prefix.
    [InlineData("public void M(string name) { }", Allowed)]
    public async Task Locals_and_private_parameters_begin_with_the_prefix_of_their_type(
        string member,
        string? brokenRule
    ) => Assert.Equal(brokenRule, await FindBrokenRule(member, new NameAnalyzer()));

    [Theory]
    // Underscores must separate the words.
    [InlineData("ItRuns", WrongTestName)]
    [InlineData("It_runs", Allowed)]
    public async Task The_name_of_a_test_is_a_sentence(string testName, string? brokenRule)
    {
        string members = $"[Fact] public void {testName}() {{ }} class FactAttribute : System.Attribute {{ }}";

        Assert.Equal(brokenRule, await FindBrokenRule(members, new NameAnalyzer()));
    }

    [Theory]
    // These bodies have one line each.
    [InlineData("if (a)\n Work();", Allowed)]
    [InlineData("if (a)\n Work();\n else\n Work();", Allowed)]
    [InlineData("foreach (char letter in \"\")\n Work();", Allowed)]
    // Braces are always allowed.
    [InlineData("if (a) { Work(); }", Allowed)]
    // These bodies have several lines.
    [InlineData("if (a)\n Work(\n 1);", MissingBraces)]
    [InlineData("while (a)\n if (b)\n Work();", MissingBraces)]
    // In these, only one of the two branches has braces.
    [InlineData("if (a)\n Work();\n else\n { Work(); Work(); }", MissingBraces)]
    [InlineData("if (a)\n { Work(); Work(); }\n else if (b)\n Work();", MissingBraces)]
    public async Task A_body_needs_braces_if_it_has_several_lines_or_another_branch_has_braces(
        string statement,
        string? brokenRule
    )
    {
        string members = $$"""
            void M(bool a, bool b) { {{statement}} }
            void Work(int hours = 8) { }
            """;

        Assert.Equal(brokenRule, await FindBrokenRule(members, new StyleAnalyzer()));
    }

    /// <summary>
    /// When somebody rewords a text of the game, the old words are always absent, so the test could no longer fail. It
    /// should look for the key of the text instead.
    /// </summary>
    [Theory]
    [InlineData("Assert.False(player.Shows(\"You won\"));", AbsentTextWithoutKey)]
    [InlineData("Assert.True(!player.Shows(\"You won\"));", AbsentTextWithoutKey)]
    [InlineData("Assert.False(player.ChatContains(\"You won\"));", AbsentTextWithoutKey)]
    // These tests expect that the text is there, so they would fail after a change.
    [InlineData("Assert.True(player.Shows(\"You won\"));", Allowed)]
    [InlineData("Assert.False(!player.Shows(\"You won\"));", Allowed)]
    // This text does not have to be from the game.
    [InlineData("Assert.False(player.Shows(nameOfPlayer));", Allowed)]
    public async Task A_test_must_not_look_for_the_words_of_a_text_that_should_be_absent(
        string assertion,
        string? brokenRule
    )
    {
        string members = $$"""
            void M(Player player, string nameOfPlayer) { {{assertion}} }
            class Player { public bool Shows(string words) => true; public bool ChatContains(string words) => true; }
            static class Assert { public static void True(bool value) { } public static void False(bool value) { } }
            """;

        Assert.Equal(brokenRule, await FindBrokenRule(members, new AbsentTextAnalyzer()));
    }

    private static async Task<string?> FindBrokenRule(string members, DiagnosticAnalyzer analyzer)
    {
        string code = $$"""
            using Orvane.Engine;
            class C : Component
            {
                public SceneObject kept;
                SceneObject Kept { get; set; }
                public void Buy(int id, string name, bool quick = false) { }
                {{members}}
            }
            """;
        var compilation = CSharpCompilation.Create(
            "Sample",
            [CSharpSyntaxTree.ParseText(code)],
            References,
            new(OutputKind.DynamicallyLinkedLibrary)
        );

        var diagnostics = await compilation.WithAnalyzers([analyzer]).GetAllDiagnosticsAsync();
        return diagnostics.SingleOrDefault(diagnostic => diagnostic.Severity == DiagnosticSeverity.Error)?.Id;
    }
}
