using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Diagnostics;
using Orvane.Analyzers;

namespace Orvane.Tools.Tests;

public sealed class HouseRuleTests
{
    private static readonly MetadataReference[] References =
    [
        MetadataReference.CreateFromFile(typeof(object).Assembly.Location),
        MetadataReference.CreateFromFile(Path.Combine(Path.GetDirectoryName(typeof(object).Assembly.Location)!, "System.Runtime.dll")),
        MetadataReference.CreateFromFile(typeof(Component).Assembly.Location),
    ];

    [Theory]
    [InlineData("void M() => kept?.Destroy();", "ORV001")]
    [InlineData("bool M() => kept != null;", "ORV001")]
    [InlineData("bool M() => Kept is not null;", "ORV001")]
    [InlineData("bool M(SceneObject[] all) => all[0] is { Active: true };", "ORV001")]
    [InlineData("object M() => kept ??= Owner;", "ORV001")]
    [InlineData("void M() => kept.OrNone()?.Destroy();", null)]
    [InlineData("bool M() => kept.Exists() && kept == Owner && Owner.Child(\"a\") != null;", null)]
    [InlineData("protected override void OnFrame() { }", "ORV002")]
    [InlineData("protected override void OnFrame() => base.OnShown();", "ORV002")]
    [InlineData("protected override void OnFrame() => base.OnFrame();", null)]
    [InlineData("public override string ToString() => \"\";", null)]
    public async Task TheCompilerRefusesWhatBreaksARule(string member, string? rule)
    {
        string code =
            $$"""using Orvane.Engine; class C : Component { public SceneObject kept; SceneObject Kept { get; set; } {{member}} }""";
        var compilation = CSharpCompilation.Create("Sample", [CSharpSyntaxTree.ParseText(code)], References,
            new(OutputKind.DynamicallyLinkedLibrary));

        var found = await compilation.WithAnalyzers([new PresenceAnalyzer(), new BaseCallAnalyzer()]).GetAllDiagnosticsAsync();

        Assert.Equal(rule, found.SingleOrDefault(finding => finding.Severity == DiagnosticSeverity.Error)?.Id);
    }
}
