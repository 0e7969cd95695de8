namespace Orvane.Tools.Tests;

public sealed class ShortageTests
{
    [Fact]
    public void What_the_machine_lacks_is_told_and_a_fault_of_the_tool_keeps_its_trace()
    {
        Assert.Equal(3, Shortage.Tell(() => 3));
        Assert.Equal(1, Shortage.Tell(() => throw new AggregateException(
            new InvalidOperationException(), new TaskSchedulerException(new OutOfMemoryException()))));
        Assert.Equal(1, Shortage.Tell(() => throw new IOException("No space left on device")));
        Assert.Throws<FileNotFoundException>(() => Shortage.Tell(() => throw new FileNotFoundException()));
        Assert.Throws<AggregateException>(() => Shortage.Tell(() => throw new AggregateException(new InvalidOperationException())));
    }
}
