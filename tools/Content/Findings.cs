using System.Collections;

namespace Orvane.Content;

/// <summary>
/// A mistake in the content. As a text, it has the format from which build tools and editors open the line.
/// </summary>
public sealed record Finding(string File, int Line, string Message)
{
    public override string ToString() => $"{File}({Line}): error: {Message}";
}

/// <summary>
/// All mistakes in the content, in the order of files and lines. The build collects them to the end, so that people can
/// correct all of them at once. Any thread may add one.
/// </summary>
public sealed class Findings : IEnumerable<Finding>
{
    private readonly HashSet<Finding> findings = [];

    public bool HasErrors => findings.Count > 0;

    public void AddError(string file, int line, string message)
    {
        lock (findings)
            findings.Add(new Finding(file, line, message));
    }

    public IEnumerator<Finding> GetEnumerator() =>
        findings
            .OrderBy(finding => finding.File, StringComparer.Ordinal)
            .ThenBy(finding => finding.Line)
            .GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
