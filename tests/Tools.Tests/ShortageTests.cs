namespace Orvane.Tools.Tests;

/// <summary>
/// If the computer lacks something, a tool prints a short message and returns 1. Other errors are mistakes in the tool,
/// so their stack trace is needed.
/// </summary>
public sealed class ShortageTests
{
    private const int ExitCodeAfterShortMessage = 1;

    [Fact]
    public void A_tool_without_an_error_returns_its_own_exit_code() => Assert.Equal(3, Shortage.RunTool(() => 3));

    /// <summary>This error is no mistake in the tool, so a stack trace would not help anybody.</summary>
    [Fact]
    public void If_the_disk_is_full_a_tool_ends_with_a_short_message()
    {
        int exitCode = Shortage.RunTool(() => throw new IOException("No space left on device"));

        Assert.Equal(ExitCodeAfterShortMessage, exitCode);
    }

    [Fact]
    public void If_one_of_several_threads_has_too_little_memory_a_tool_ends_with_a_short_message()
    {
        // The errors of all threads arrive together. The second one contains the reason.
        var outOfMemory = new TaskSchedulerException(new OutOfMemoryException());
        var errorsOfThreads = new AggregateException(new InvalidOperationException(), outOfMemory);

        int exitCode = Shortage.RunTool(() => throw errorsOfThreads);

        Assert.Equal(ExitCodeAfterShortMessage, exitCode);
    }

    /// <summary>
    /// Only the stack trace shows where the mistake is, so the exception must not become a short message.
    /// </summary>
    [Fact]
    public void A_mistake_in_the_tool_keeps_its_stack_trace()
    {
        Assert.Throws<FileNotFoundException>(() => Shortage.RunTool(() => throw new FileNotFoundException()));

        var errorOfThread = new AggregateException(new InvalidOperationException());
        Assert.Throws<AggregateException>(() => Shortage.RunTool(() => throw errorOfThread));
    }
}
