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
        catch (Exception failure) when (FindMessageUnlessBug(failure) != null)
        {
            Console.WriteLine($"{AppDomain.CurrentDomain.FriendlyName} : error : {FindMessageUnlessBug(failure)}");
            return 1;
        }
    }

    private static string? FindMessageUnlessBug(Exception failure) =>
        InnermostExceptionsOf(failure).Select(MessageUnlessBug).FirstOrDefault(message => message != null);

    private static string? MessageUnlessBug(Exception cause) =>
        cause switch
        {
            OutOfMemoryException => "The machine has too little memory left: end other programs and build again",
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
