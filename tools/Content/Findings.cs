/*
 * Collects the errors of a build and lists them by file, then by line. Findings with equal file,
 * line and message count once, because records compare by value.
 */
using System.Collections;

namespace Orvane.Content;

public sealed record Finding(string File, int Line, string Message)
{
    // Code editors recognise this format, and open the file when you click on the message.
    public override string ToString() => $"{File}({Line}): error: {Message}";
}

public sealed class Findings : IEnumerable<Finding>
{
    private readonly HashSet<Finding> findings = [];

    public bool HasErrors => findings.Count > 0;

    public void AddError(string file, int line, string message)
    {
        // ImportStep adds errors from several threads at once, and a HashSet can't take parallel
        // writes.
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
