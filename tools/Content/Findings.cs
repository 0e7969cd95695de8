using System.Collections;

namespace Orvane.Content;

/// <summary>
/// A mistake in the content. Editors recognise the format of its text, so that a click on it opens the file at the
/// right line.
/// </summary>
public sealed record Finding(string File, int Line, string Message)
{
    public override string ToString() => $"{File}({Line}): error: {Message}";
}

/// <summary>
/// All mistakes in the content, sorted by file and line. They are reported together at the end of the build, so that
/// people can correct all of them at once. Any thread may add mistakes.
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
