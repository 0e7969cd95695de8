using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Orvane.Analyzers;

namespace Orvane.Tools.Tests;

public sealed class ColumnGeneratorTests
{
    [Theory]
    [InlineData("int m_iPrice;", "m_iPrice = Read(vData, \"iPrice\", m_iPrice);")]
    [InlineData("public int Price { get; private set; }", "Price = Read(vData, \"iPrice\", Price);")]
    [InlineData("float X;", "X = Read(vData, \"fX\", X);")]
    [InlineData(
        "bool m_bSold = true; int a_iSum => 1; readonly int m_iKept;",
        "m_bSold = Read(vData, \"btSold\", m_bSold);"
    )]
    [InlineData("string? m_strName = \"\";", "m_strName = Read(vData, \"strName\", null);")]
    public void A_row_member_is_read_from_the_column_of_the_same_name(string members, string reading)
    {
        string code = $$"""
            #nullable enable
            class KQ_ChartData;
            interface IPriced;
            partial class Row : KQ_ChartData { {{members}} }
            partial class Row : IPriced;
            class Other : IPriced { int m_iPrice; }
            """;
        var compilation = CSharpCompilation.Create(
            "Rows",
            [CSharpSyntaxTree.ParseText(code)],
            [MetadataReference.CreateFromFile(typeof(object).Assembly.Location)]
        );

        var made = CSharpGeneratorDriver.Create(new ColumnGenerator()).RunGenerators(compilation).GetRunResult();

        Assert.Empty(made.Diagnostics);
        string text = Assert.Single(made.GeneratedTrees).ToString();
        Assert.Equal(reading, text.Split('\n').Select(line => line.Trim()).Single(line => line.Contains("= Read(")));
    }
}
