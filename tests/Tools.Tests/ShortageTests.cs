namespace Orvane.Tools.Tests;

public sealed class ShortageTests
{
    [Fact]
    public void Missing_memory_or_disk_space_is_explained_and_other_errors_keep_their_stack_trace()
    {
        Assert.Equal(3, Shortage.Tell(() => 3));
        Assert.Equal(
            1,
            Shortage.Tell(() =>
                throw new AggregateException(
                    new InvalidOperationException(),
                    new TaskSchedulerException(new OutOfMemoryException())
                )
            )
        );
        Assert.Equal(1, Shortage.Tell(() => throw new IOException("No space left on device")));
        Assert.Throws<FileNotFoundException>(() => Shortage.Tell(() => throw new FileNotFoundException()));
        Assert.Throws<AggregateException>(() =>
            Shortage.Tell(() => throw new AggregateException(new InvalidOperationException()))
        );
    }
}
