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
    private const string? Nothing = null;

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
    /// A destroyed object is not null, so such code would go on using it. Here, "kept" is a field and "Kept" a property
    /// with an object of the scene.
    /// </summary>
    [Theory]
    [InlineData("void M() => kept?.Destroy();", DestroyedObjectIsNotNull)]
    [InlineData("bool M() => kept != null;", DestroyedObjectIsNotNull)]
    [InlineData("bool M() => Kept is not null;", DestroyedObjectIsNotNull)]
    [InlineData("bool M(SceneObject[] all) => all[0] is { Active: true };", DestroyedObjectIsNotNull)]
    [InlineData("object M() => kept ??= Owner;", DestroyedObjectIsNotNull)]
    [InlineData("void M() => kept.OrNull()?.Destroy();", Nothing)]
    [InlineData("bool M() => kept.Exists() && kept == Owner;", Nothing)]
    [InlineData("bool M() => Owner.FindChild(\"a\") != null;", Nothing)] // A result can't be destroyed yet.
    public async Task A_stored_object_must_not_be_compared_with_null(string member, string? brokenRule) =>
        Assert.Equal(brokenRule, await FindBrokenRule(member, new PresenceAnalyzer()));

    /// <summary>Otherwise, the work of the classes in between would be lost.</summary>
    [Theory]
    // The engine calls the hook "OnFrame" in every frame. "ToString" is no hook.
    [InlineData("protected override void OnFrame() { }", MissingBaseCall)]
    [InlineData("protected override void OnFrame() => base.OnShown();", MissingBaseCall)]
    [InlineData("protected override void OnFrame() => base.OnFrame();", Nothing)]
    [InlineData("public override string ToString() => \"\";", Nothing)]
    public async Task A_method_that_overrides_a_hook_must_call_its_base(string member, string? brokenRule) =>
        Assert.Equal(brokenRule, await FindBrokenRule(member, new BaseCallAnalyzer()));

    [Theory]
    // The method "Buy" has the parameters (int, string, bool = false).
    [InlineData("new Callback(this, nameof(Buy), 1, \"a\")", Nothing)]
    [InlineData("new Callback(this, nameof(Buy), 1)", WrongCallbackArguments)]
    [InlineData("new Callback(this, nameof(Buy), \"a\", 1)", WrongCallbackArguments)]
    [InlineData("new Callback(this, nameof(Buy), null, \"a\")", WrongCallbackArguments)]
    [InlineData("new Callback(this, nameof(Buy), 1, \"a\", true, 0)", WrongCallbackArguments)]
    [InlineData("new Callback(Owner, nameof(Buy), 1, \"a\")", WrongCallbackArguments)] // Owner has no method Buy.
    public async Task A_callback_must_have_the_arguments_of_its_method(string callback, string? brokenRule) =>
        Assert.Equal(brokenRule, await FindBrokenRule($"object M() => {callback};", new CallbackAnalyzer()));

    [Theory]
    // The method "Buy" needs a number and a text. Only the first callback gets both.
    [InlineData(
        """
            object M() => Create(nameof(Buy), "a");
            Callback Create(string method, string name) => new(this, method, 1, name);
            """,
        Nothing
    )]
    [InlineData(
        """
            object M() => Create(nameof(Buy));
            Callback Create(string method) => new(this, method, 1);
            """,
        WrongCallbackArguments
    )]
    [InlineData(
        """
            object M() => Create(nameof(Buy), 1);
            Callback Create(string method, int n) => n > 0 ? Create(method, 0) : new(this, method);
            """,
        WrongCallbackArguments
    )]
    public async Task The_arguments_are_also_checked_if_another_method_creates_the_callback(
        string members,
        string? brokenRule
    ) => Assert.Equal(brokenRule, await FindBrokenRule(members, new CallbackAnalyzer()));

    /// <summary>
    /// The attribute says which arguments the called method passes to the callback. They replace its first ones. "Buy"
    /// needs a number and a text.
    /// </summary>
    [Theory]
    [InlineData("typeof(int)", "new(this, nameof(Buy), 0, \"a\")", Nothing)]
    [InlineData("typeof(int), typeof(string)", "new(this, nameof(Buy))", Nothing)]
    [InlineData("typeof(string), typeof(int)", "new(this, nameof(Buy))", WrongCallbackArguments)]
    public async Task A_callback_can_get_its_first_arguments_when_it_runs(
        string addedTypes,
        string callback,
        string? brokenRule
    )
    {
        string members = $$"""
            void M() => Load({{callback}});
            void Load([CallbackArguments({{addedTypes}})] Callback onLoaded) { }
            """;

        Assert.Equal(brokenRule, await FindBrokenRule(members, new CallbackAnalyzer()));
    }

    [Theory]
    // Whole numbers have the prefix "i", texts "str", and objects "v".
    [InlineData("void M() { int row = 1; }", WrongPrefix)]
    [InlineData("void M() { int iRow = 1, i = 2; SceneObject vOwner = Owner; }", Nothing)]
    [InlineData("void M(string name) { }", WrongPrefix)]
    // Parameters of public methods need no prefix.
    [InlineData("public void M(string name) { }", Nothing)]
    public async Task Locals_and_private_parameters_begin_with_the_prefix_of_their_type(
        string member,
        string? brokenRule
    ) => Assert.Equal(brokenRule, await FindBrokenRule(member, new NameAnalyzer()));

    [Theory]
    // Its words are separated by underscores.
    [InlineData("ItRuns", WrongTestName)]
    [InlineData("It_runs", Nothing)]
    public async Task The_name_of_a_test_is_a_sentence(string testName, string? brokenRule)
    {
        string members = $"[Fact] public void {testName}() {{ }} class FactAttribute : System.Attribute {{ }}";

        Assert.Equal(brokenRule, await FindBrokenRule(members, new NameAnalyzer()));
    }

    [Theory]
    [InlineData("if (kept == null)\n return;", Nothing)]
    [InlineData("if (kept == null) { return; }", Nothing)]
    [InlineData("if (kept == null)\n return;\n else\n Buy(1, null);", Nothing)]
    [InlineData("if (kept == null)\n return;\n else\n { Buy(1, null); Buy(2, null); }", MissingBraces)]
    [InlineData("if (kept == null)\n { Buy(1, null); }\n else if (Kept == null)\n return;", MissingBraces)]
    [InlineData("if (kept == null)\n Buy(\n 1, null);", MissingBraces)]
    [InlineData("while (kept == null)\n if (Kept == null)\n return;", MissingBraces)]
    [InlineData("foreach (char letter in \"\")\n Buy(letter, null);", Nothing)]
    public async Task A_body_needs_braces_if_it_has_several_lines_or_another_branch_has_braces(
        string statement,
        string? brokenRule
    ) => Assert.Equal(brokenRule, await FindBrokenRule($"void M() {{ {statement} }}", new StyleAnalyzer()));

    /// <summary>If somebody changed the words, such a test would never fail again.</summary>
    [Theory]
    [InlineData("Assert.False(player.Shows(\"You won\"));", AbsentTextWithoutKey)]
    [InlineData("Assert.True(!player.Shows(\"You won\"));", AbsentTextWithoutKey)]
    [InlineData("Assert.False(player.HasRead(\"You won\"));", AbsentTextWithoutKey)]
    [InlineData("Assert.True(player.Shows(\"You won\"));", Nothing)]
    [InlineData("Assert.False(!player.Shows(\"You won\"));", Nothing)]
    [InlineData("Assert.False(player.Shows(name));", Nothing)]
    public async Task A_test_must_not_look_for_the_words_of_a_text_that_should_be_absent(
        string assertion,
        string? brokenRule
    )
    {
        string members = $$"""
            void M(Player player, string name) { {{assertion}} }
            class Player { public bool Shows(string words) => true; public bool HasRead(string words) => true; }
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
