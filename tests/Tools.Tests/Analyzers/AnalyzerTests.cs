using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;
using Orvane.Analyzers;

namespace Orvane.Tools.Tests;

public sealed class AnalyzerTests
{
    private static readonly MetadataReference[] References =
    [
        MetadataReference.CreateFromFile(typeof(object).Assembly.Location),
        MetadataReference.CreateFromFile(
            Path.Combine(Path.GetDirectoryName(typeof(object).Assembly.Location)!, "System.Runtime.dll")
        ),
        MetadataReference.CreateFromFile(typeof(Component).Assembly.Location),
    ];

    [Theory]
    [InlineData("void M() => kept?.Destroy();", "ORV001")]
    [InlineData("bool M() => kept != null;", "ORV001")]
    [InlineData("bool M() => Kept is not null;", "ORV001")]
    [InlineData("bool M(SceneObject[] all) => all[0] is { Active: true };", "ORV001")]
    [InlineData("object M() => kept ??= Owner;", "ORV001")]
    [InlineData("void M() => kept.OrNull()?.Destroy();", null)]
    [InlineData("bool M() => kept.Exists() && kept == Owner && Owner.FindChild(\"a\") != null;", null)]
    [InlineData("protected override void OnFrame() { }", "ORV002")]
    [InlineData("protected override void OnFrame() => base.OnShown();", "ORV002")]
    [InlineData("protected override void OnFrame() => base.OnFrame();", null)]
    [InlineData("public override string ToString() => \"\";", null)]
    [InlineData("object M() => new Callback(this, nameof(Buy), 1, \"a\");", null)]
    [InlineData("object M() => new Callback(this, nameof(Buy), 1);", "ORV005")]
    [InlineData("object M() => new Callback(this, nameof(Buy), \"a\", 1);", "ORV005")]
    [InlineData("object M() => new Callback(this, nameof(Buy), null, \"a\");", "ORV005")]
    [InlineData("object M() => new Callback(this, nameof(Buy), 1, \"a\", true, 0);", "ORV005")]
    [InlineData("object M() => new Callback(Owner, nameof(Buy), 1, \"a\");", "ORV005")]
    [InlineData(
        "object M() => Asking(nameof(Buy), \"a\"); Callback Asking(string then, string what) => new(this, then, 1, "
            + "what);",
        null
    )]
    [InlineData("object M() => Asking(nameof(Buy)); Callback Asking(string then) => new(this, then, 1);", "ORV005")]
    [InlineData(
        "object M() => Ask(nameof(Buy), 1); Callback Ask(string then, int n) => n > 0 ? Ask(then, 0) : new(this, "
            + "then);",
        "ORV005"
    )]
    [InlineData(
        "void M() => Load(new(this, nameof(Buy), 0, \"a\")); void Load([CallbackArguments(typeof(int))] Callback "
            + "then) { }",
        null
    )]
    [InlineData(
        "void M() => Load(new(this, nameof(Buy))); "
            + "void Load([CallbackArguments(typeof(int), typeof(string))] Callback then) { }",
        null
    )]
    [InlineData(
        "void M() => Load(new(this, nameof(Buy))); "
            + "void Load([CallbackArguments(typeof(string), typeof(int))] Callback then) { }",
        "ORV005"
    )]
    public async Task The_analyzers_report_code_that_breaks_a_rule(string member, string? rule) =>
        Assert.Equal(
            rule,
            await RuleBrokenBy(member, new PresenceAnalyzer(), new BaseCallAnalyzer(), new CallbackAnalyzer())
        );

    [Theory]
    [InlineData("void M() { int row = 1; }", "ORV006")]
    [InlineData("void M() { int iRow = 1, i = 2; SceneObject vOwner = Owner; }", null)]
    [InlineData("void M(string name) { }", "ORV006")]
    [InlineData("public void M(string name) { }", null)]
    [InlineData("[Fact] public void ItRuns() { } class FactAttribute : System.Attribute { }", "ORV007")]
    [InlineData("[Fact] public void It_runs() { } class FactAttribute : System.Attribute { }", null)]
    public async Task The_analyzers_enforce_one_naming_style(string member, string? rule) =>
        Assert.Equal(rule, await RuleBrokenBy(member, new NameAnalyzer()));

    [Theory]
    [InlineData("if (kept == null)\n return;", null)]
    [InlineData("if (kept == null) { return; }", null)]
    [InlineData("if (kept == null)\n return;\n else\n Buy(1, null);", null)]
    [InlineData("if (kept == null)\n return;\n else\n { Buy(1, null); Buy(2, null); }", "ORV003")]
    [InlineData("if (kept == null)\n { Buy(1, null); }\n else if (Kept == null)\n return;", "ORV003")]
    [InlineData("if (kept == null)\n Buy(\n 1, null);", "ORV003")]
    [InlineData("while (kept == null)\n if (Kept == null)\n return;", "ORV003")]
    [InlineData("foreach (char letter in \"\")\n Buy(letter, null);", null)]
    public async Task The_analyzers_ask_for_braces_around_several_lines(string statement, string? rule) =>
        Assert.Equal(rule, await RuleBrokenBy($"void M() {{ {statement} }}", new StyleAnalyzer()));

    [Theory]
    [InlineData("Assert.False(player.Shows(\"You won\"));", "ORV009")]
    [InlineData("Assert.True(!player.Shows(\"You won\"));", "ORV009")]
    [InlineData("Assert.False(player.HasRead(\"You won\"));", "ORV009")]
    [InlineData("Assert.True(player.Shows(\"You won\"));", null)]
    [InlineData("Assert.False(!player.Shows(\"You won\"));", null)]
    [InlineData("Assert.False(player.Shows(name));", null)]
    public async Task The_analyzers_report_tests_that_would_not_notice_a_reworded_text(string assertion, string? rule)
    {
        string member = $$"""
            void M(Player player, string name) { {{assertion}} }
            class Player { public bool Shows(string words) => true; public bool HasRead(string words) => true; }
            static class Assert { public static void True(bool value) { } public static void False(bool value) { } }
            """;

        Assert.Equal(rule, await RuleBrokenBy(member, new AbsentTextAnalyzer()));
    }

    private static async Task<string?> RuleBrokenBy(string member, params DiagnosticAnalyzer[] rules)
    {
        string code = $$"""
            using Orvane.Engine;
            class C : Component
            {
                public SceneObject kept;
                SceneObject Kept { get; set; }
                public void Buy(int id, string name, bool quick = false) { }
                {{member}}
            }
            """;
        var compilation = CSharpCompilation.Create(
            "Sample",
            [CSharpSyntaxTree.ParseText(code)],
            References,
            new(OutputKind.DynamicallyLinkedLibrary)
        );

        var found = await compilation.WithAnalyzers([.. rules]).GetAllDiagnosticsAsync();
        return found.SingleOrDefault(finding => finding.Severity == DiagnosticSeverity.Error)?.Id;
    }
}
