namespace Orvane.Tools;

/// <summary>What the machine lacks is no fault of a tool: a sentence tells more than where it happened.</summary>
internal static class Shortage
{
    /// <summary>Runs a tool, and answers with its exit code.</summary>
    public static int Tell(Func<int> tool)
    {
        try
        {
            return tool();
        }
        catch (Exception failure)
            when (CausesOf(failure).Select(SentenceFor).FirstOrDefault(text => text != null) is { } sentence)
        {
            Console.WriteLine($"{AppDomain.CurrentDomain.FriendlyName} : error : {sentence}");
            return 1;
        }
    }

    private static string? SentenceFor(Exception cause) =>
        cause switch
        {
            OutOfMemoryException => "The machine has too little memory left: end other programs and build again",

            // A file that should be there is a fault, and its trace is needed.
            FileNotFoundException or DirectoryNotFoundException => null,
            IOException or UnauthorizedAccessException => cause.Message,
            _ => null,
        };

    private static IEnumerable<Exception> CausesOf(Exception failure) =>
        failure is AggregateException several ? several.InnerExceptions.SelectMany(CausesOf)
        : failure.InnerException is { } inner ? CausesOf(inner)
        : [failure];
}
