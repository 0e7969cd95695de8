namespace Orvane.Tools;

/// <summary>
/// Turns errors such as a full disk or too little memory into a short message. They are no mistakes in the tool, so a
/// stack trace would only confuse people.
/// </summary>
internal static class Shortage
{
    /// <summary>
    /// Runs a tool and returns its exit code. If the computer lacks memory or disk space, prints a message and returns
    /// 1.
    /// </summary>
    public static int Tell(Func<int> tool)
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

    /// <summary>Returns a message for the user, or null if the exception is a mistake in the tool.</summary>
    private static string? FindMessage(Exception failure) =>
        CausesOf(failure).Select(MessageFor).FirstOrDefault(message => message != null);

    private static string? MessageFor(Exception cause) =>
        cause switch
        {
            OutOfMemoryException => "The machine has too little memory left: end other programs and build again",

            // A missing file is a mistake in the tool, so show the stack trace.
            FileNotFoundException or DirectoryNotFoundException => null,
            IOException or UnauthorizedAccessException => cause.Message,
            _ => null,
        };

    /// <summary>
    /// Returns the original exceptions that caused this one. If the tool used several threads, there can be several.
    /// </summary>
    private static IEnumerable<Exception> CausesOf(Exception failure)
    {
        if (failure is AggregateException several)
            return several.InnerExceptions.SelectMany(CausesOf);
        return failure.InnerException == null ? [failure] : CausesOf(failure.InnerException);
    }
}
