using System.Collections;

namespace Orvane.Content;

/// <summary>Printed in the form that build tools and editors jump to.</summary>
public sealed record Finding(string File, int Line, string Message, bool IsError)
{
    public override string ToString() => $"{File}({Line}): {(IsError ? "error" : "note")}: {Message}";
}

/// <summary>All that is wrong with the content. It is collected to the end, so that one run tells everything.</summary>
public sealed class Findings : IEnumerable<Finding>
{
    private readonly HashSet<Finding> found = [];

    public bool HasErrors => this.Any(finding => finding.IsError);

    public void Error(string file, int line, string message) => Add(new Finding(file, line, message, IsError: true));

    /// <summary>For a text or a piece of art that something names and nobody has made.</summary>
    // PENDING(lead): an error like any other once all art is in
    public void Missing(string file, int line, string message) => Add(new Finding(file, line, message, IsError: false));

    public IEnumerator<Finding> GetEnumerator() =>
        found.OrderBy(finding => finding.File, StringComparer.Ordinal).ThenBy(finding => finding.Line).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private void Add(Finding finding)
    {
        lock (found)
            found.Add(finding);
    }
}
