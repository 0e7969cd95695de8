using System.Collections;

namespace Orvane.Content;

/// <summary>Printed in the form that build tools and editors jump to.</summary>
public sealed record Finding(string File, int Line, string Message)
{
    public override string ToString() => $"{File}({Line}): error: {Message}";
}

/// <summary>All that is wrong with the content. It is collected to the end, so that one run tells everything.</summary>
public sealed class Findings : IEnumerable<Finding>
{
    private readonly HashSet<Finding> found = [];

    public bool HasErrors => found.Count > 0;

    public void Error(string file, int line, string message)
    {
        lock (found)
            found.Add(new Finding(file, line, message));
    }

    public IEnumerator<Finding> GetEnumerator() =>
        found.OrderBy(finding => finding.File, StringComparer.Ordinal).ThenBy(finding => finding.Line).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
