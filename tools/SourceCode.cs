namespace Orvane.Tools;

internal static class SourceCode
{
    /// <summary>
    /// Returns the text of one of the program's source files. Appends a mark if the file was saved after the compiler
    /// had started: the program may not contain the change, so the next build must find a difference.
    /// </summary>
    public static string Read(string file)
    {
        var startOfCompiler = File.GetLastWriteTimeUtc(typeof(SourceCode).Assembly.Location);
        string mark = File.GetLastWriteTimeUtc(file) > startOfCompiler ? "// Not compiled" : "";
        return File.ReadAllText(file) + mark;
    }
}
