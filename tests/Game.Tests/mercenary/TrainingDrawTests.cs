namespace Orvane.Game.Tests;

/// <summary>Tests how the mercenary training chooses its next target at random.</summary>
public sealed class TrainingDrawTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void Each_target_appears_as_often_as_its_weight_says()
    {
        const int draws = 1000;
        KQ_Util.RandomSeed(42);

        int firstCount = Enumerable.Range(0, draws).Count(_ => KQ_MiniGameCtrl.DrawIndex([3, 2]) == 0);

        Assert.InRange(firstCount, draws * 0.55, draws * 0.65);
    }
}
