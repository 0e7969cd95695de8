namespace Orvane.Tools;

/// <summary>
/// Prints a short message instead of a stack trace if a tool fails because the disk is full or memory runs out. Such
/// errors are not bugs in the tool.
/// </summary>
internal static class Shortage
{
    /// <summary>
    /// Runs a tool and returns its exit code. If memory or disk space runs out, or a file can't be accessed, prints a
    /// message and returns 1.
    /// </summary>
    public static int RunTool(Func<int> tool)
    {
        try
        {
            return tool();
        }
        catch (Exception failure) when (FindMessage(failure) != null)
        {
            Console.WriteLine($"{AppDomain.CurrentDomain.FriendlyName} : error : {FindMessage(failure)}");
            return 1;
        }
    }

    /// <summary>Returns a message for the user, or null if the exception is a bug in the tool.</summary>
    private static string? FindMessage(Exception failure) =>
        CausesOf(failure).Select(MessageFor).FirstOrDefault(message => message != null);

    private static string? MessageFor(Exception cause) =>
        cause switch
        {
            OutOfMemoryException => "The machine has too little memory left: end other programs and build again",

            // A missing file is a bug in the tool, so show the stack trace.
            FileNotFoundException or DirectoryNotFoundException => null,
            IOException or UnauthorizedAccessException => cause.Message,
            _ => null,
        };

    /// <summary>
    /// Returns the innermost exceptions. There are several if the tool failed in several threads at once.
    /// </summary>
    private static IEnumerable<Exception> CausesOf(Exception failure)
    {
        if (failure is AggregateException several)
            return several.InnerExceptions.SelectMany(CausesOf);
        return failure.InnerException == null ? [failure] : CausesOf(failure.InnerException);
    }
}
