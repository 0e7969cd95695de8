namespace Orvane.Tools;

internal static class Shortage
{
    /// <summary>
    /// Runs a tool and returns its exit code. If the disk is full or memory runs out, prints a short message instead of
    /// a stack trace.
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

    /// <summary>
    /// Returns a short message for a problem such as a full disk. Returns null for a bug in the tool, which needs a
    /// stack trace.
    /// </summary>
    private static string? FindMessage(Exception failure) =>
        InnermostExceptionsOf(failure).Select(MessageFor).FirstOrDefault(message => message != null);

    private static string? MessageFor(Exception cause) =>
        cause switch
        {
            OutOfMemoryException => "The machine has too little memory left: end other programs and build again",

            // A missing file is a bug in the tool, so show the stack trace.
            FileNotFoundException or DirectoryNotFoundException => null,
            IOException or UnauthorizedAccessException => cause.Message,
            _ => null,
        };

    private static IEnumerable<Exception> InnermostExceptionsOf(Exception failure)
    {
        if (failure is AggregateException several)
            return several.InnerExceptions.SelectMany(InnermostExceptionsOf);
        return failure.InnerException == null ? [failure] : InnermostExceptionsOf(failure.InnerException);
    }
}
