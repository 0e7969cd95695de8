namespace Orvane.Tools.Tests;

/// <summary>
/// If the computer lacks something, a tool prints a short message and returns 1. Other errors are mistakes in the tool,
/// so their stack trace is needed.
/// </summary>
public sealed class ShortageTests
{
    // The exit code of a tool that has explained what the computer lacks.
    private const int Explained = 1;

    /// <summary>"Tell" runs a tool, which returns 3 here.</summary>
    [Fact]
    public void A_tool_that_succeeds_returns_its_own_exit_code() => Assert.Equal(3, Shortage.Tell(() => 3));

    /// <summary>
    /// "Tell" runs a tool. If this fails because the computer lacks something, it prints a short message.
    /// </summary>
    [Fact]
    public void A_full_disk_is_explained() =>
        Assert.Equal(Explained, Shortage.Tell(() => throw new IOException("No space left on device")));

    /// <summary>Errors of other threads arrive together, inside of another error.</summary>
    [Fact]
    public void Too_little_memory_is_explained_even_if_another_error_hides_it()
    {
        var outOfMemory = new TaskSchedulerException(new OutOfMemoryException());
        var errorsOfThreads = new AggregateException(new InvalidOperationException(), outOfMemory);

        Assert.Equal(Explained, Shortage.Tell(() => throw errorsOfThreads));
    }

    /// <summary>
    /// Only the stack trace shows where the mistake is, so the exception must not become a short message.
    /// </summary>
    [Fact]
    public void A_mistake_in_the_tool_keeps_its_stack_trace()
    {
        Assert.Throws<FileNotFoundException>(() => Shortage.Tell(() => throw new FileNotFoundException()));

        var errorOfThread = new AggregateException(new InvalidOperationException());
        Assert.Throws<AggregateException>(() => Shortage.Tell(() => throw errorOfThread));
    }
}
