using System.Text.RegularExpressions;

namespace Orvane.Tools.Tests;

public sealed partial class ReadmeTests
{
    /// <summary>After a rename in the code, this shows which pages still have the old name.</summary>
    [Fact]
    public void Names_in_the_READMEs_exist_in_the_code()
    {
        string[] folders = ["src", "tools", "tests", "bench", "content"];
        var files = folders
            .SelectMany(name =>
                Directory.GetFiles(Path.Combine(Repository.Root, name), "*", SearchOption.AllDirectories)
            )
            .ToLookup(Path.GetExtension);
        var words = files[".cs"]
            .SelectMany(file => Word().Matches(File.ReadAllText(file)))
            .Select(match => match.Value)
            .ToHashSet(StringComparer.OrdinalIgnoreCase);

        var unknownNames =
            from file in files[".md"].Concat(Directory.GetFiles(Repository.Root, "*.md"))
            from Match quoted in QuotedName().Matches(File.ReadAllText(file))
            from Match name in Word().Matches(quoted.Value)
            where LooksLikeCode().IsMatch(name.Value) && !words.Contains(name.Value)
            select $"{name.Value} in {Path.GetRelativePath(Repository.Root, file)}";

        Assert.Empty(unknownNames);
    }

    [GeneratedRegex(@"\w+")]
    private static partial Regex Word();

    /// <summary>A name in backticks, such as `GuildMember.Title`. It can have arguments.</summary>
    [GeneratedRegex(@"`[\w.]+(?=[`(])")]
    private static partial Regex QuotedName();

    [GeneratedRegex("[a-z][A-Z][a-z]|^KQ_")]
    private static partial Regex LooksLikeCode();
}
