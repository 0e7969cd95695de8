using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Orvane.Analyzers;

namespace Orvane.Tools.Tests;

/// <summary>
/// The class of a table row has a member for each column. The compiler generates the code that reads them.
/// </summary>
public sealed class ColumnGeneratorTests
{
    [Theory]
    // The prefixes of columns are "i" for whole numbers, "f" for fractions, "bt" for booleans and "str" for texts. The
    // last argument of "Read" is the value for an empty cell.
    [InlineData("int m_iPrice;", "m_iPrice = Read(vData, \"iPrice\", m_iPrice);")]
    [InlineData("public int Price { get; private set; }", "Price = Read(vData, \"iPrice\", Price);")]
    [InlineData("float X;", "X = Read(vData, \"fX\", X);")]
    [InlineData("bool m_bSold = true;", "m_bSold = Read(vData, \"btSold\", m_bSold);")]
    // Members that can be null become null. All others keep their value.
    [InlineData("string? m_strName = \"\";", "m_strName = Read(vData, \"strName\", null);")]
    public void A_member_is_read_from_the_column_with_its_name_and_the_prefix_of_its_type(
        string member,
        string expectedCode
    ) => Assert.Equal([expectedCode], GenerateCodeFor(member));

    [Theory]
    [InlineData("int a_iSum => 1;")]
    [InlineData("readonly int m_iKept;")]
    public void A_member_that_cannot_be_set_is_not_read(string readOnlyMember)
    {
        // The class has another member, which is the only one that the generated code reads.
        var code = GenerateCodeFor("int m_iPrice;" + readOnlyMember);

        Assert.Equal(["m_iPrice = Read(vData, \"iPrice\", m_iPrice);"], code);
    }

    /// <summary>Returns the generated lines that read a column.</summary>
    private static IEnumerable<string> GenerateCodeFor(string members)
    {
        // The generator must ignore the last class, because it is not a table row.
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

        var result = CSharpGeneratorDriver.Create(new ColumnGenerator()).RunGenerators(compilation).GetRunResult();

        Assert.Empty(result.Diagnostics);
        string generatedCode = Assert.Single(result.GeneratedTrees).ToString();
        return generatedCode.Split('\n').Select(line => line.Trim()).Where(line => line.Contains("= Read("));
    }
}
