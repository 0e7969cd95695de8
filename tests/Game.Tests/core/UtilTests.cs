namespace Orvane.Game.Tests;

public sealed class UtilTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(42, 1436392141, 452123292, 1729963493)]
    [InlineData(-42, 1436392141, 452123292, 1729963493)]
    [InlineData(int.MaxValue, 1976681210, 551155468, 1558548151)]
    [InlineData(int.MinValue, 1976681210, 551155468, 1558548151)]
    public void A_random_seed_gives_the_same_numbers_on_all_clients(int seed, int first, int second, int hundredth)
    {
        KQ_Util.RandomSeed(seed);
        var drawn = Enumerable.Range(0, 100).Select(_ => KQ_Util.Random()).ToArray();
        Assert.Equal((first, second, hundredth), (drawn[0], drawn[1], drawn[99]));
    }

    [Fact]
    public void The_random_generator_advances_only_if_there_is_more_than_one_choice()
    {
        KQ_Util.RandomSeed(42);
        Assert.Equal(5, KQ_Util.Random(5, 6));
        Assert.Equal([0, 1], KQ_Util.Pick([3, 4], 2)!);
        Assert.Null(KQ_Util.Pick([0, 0, 0], 1));
        Assert.Equal(0, KQ_Util.Random(1));
        Assert.Equal(452123292, KQ_Util.Random());
    }

    // The first samples of seed 42 are 0.669, 0.211 and 0.073.
    [Theory]
    [InlineData(new[] { 10, 0, 30, -5, 60 }, 3, new[] { 4, 0, 2 })]
    [InlineData(new[] { 66, 1, 33 }, 1, new[] { 1 })]
    [InlineData(new[] { 0, 5, 0 }, 2, new[] { 1 })]
    [InlineData(new[] { 0 }, 1, null)]
    [InlineData(new[] { 1, 2 }, 0, null)]
    public void Weighted_picks_never_repeat_and_skip_rates_that_are_not_positive(int[] rates, int count, int[]? chosen)
    {
        KQ_Util.RandomSeed(42);
        Assert.Equal(chosen, KQ_Util.Pick(rates, count));
    }

    [Fact]
    public void A_random_point_draws_its_direction_before_its_distance()
    {
        KQ_Util.RandomSeed(42);
        var point = KQ_Util.Pick(new Vector3(1, 2, 3), 10);

        // The random point is 240 degrees from +z towards +x, at 21 % of the radius.
        Assert.InRange(Vector3.Distance(new Vector3(1 - 1.8187f, 2, 3 - 1.05f), point), 0, 0.001f);
    }

    [Fact]
    public void Network_object_ids_can_exceed_32_bits()
    {
        var id = KQ_Util.ToNetObjID(KQ_NetOBJType.Unit, 123, 45);
        Assert.Equal(4_502_000_123, id);
        Assert.Equal((2, 123, 45), (KQ_Util.ToNetHostTYPE(id), KQ_Util.ToNetHostID(id), KQ_Util.ToObjID(id)));
    }

    [Theory]
    [InlineData(120, 20, 20)]
    [InlineData(120, 0, 0)]
    public void GetIncreasedValue_returns_the_part_of_a_total_that_comes_from_the_bonus(
        float total,
        float rate,
        float share
    ) => Assert.Equal(share, KQ_Util.GetIncreasedValue(total, rate));
}
