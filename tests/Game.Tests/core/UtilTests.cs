namespace Orvane.Game.Tests;

/// <summary>
/// Tests random numbers and ids. All clients of a room draw the same random numbers from the same seed, so that they
/// see the same fight. That is why these tests compare exact numbers.
/// </summary>
public sealed class UtilTests : IDisposable
{
    private const int FirstNumberOfSeed42 = 1436392141;
    private const int SecondNumberOfSeed42 = 452123292;

    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(42, FirstNumberOfSeed42, SecondNumberOfSeed42, 1729963493)]
    [InlineData(-42, FirstNumberOfSeed42, SecondNumberOfSeed42, 1729963493)] // The sign makes no difference.
    [InlineData(int.MaxValue, 1976681210, 551155468, 1558548151)]
    [InlineData(int.MinValue, 1976681210, 551155468, 1558548151)] // It has no opposite, so MaxValue takes its place.
    public void A_random_seed_gives_the_same_numbers_on_all_clients(int seed, int first, int second, int hundredth)
    {
        KQ_Util.RandomSeed(seed);

        var numbers = Enumerable.Range(0, 100).Select(_ => KQ_Util.Random()).ToList();

        Assert.Equal(first, numbers[0]);
        Assert.Equal(second, numbers[1]);
        Assert.Equal(hundredth, numbers[99]);
    }

    [Fact]
    public void No_random_number_is_used_up_if_there_is_only_one_choice()
    {
        KQ_Util.RandomSeed(42);

        // The end of a range does not belong to it, so the only choice is 5.
        Assert.Equal(5, KQ_Util.Random(5, 6));

        // If two of two indices are picked, both are picked.
        Assert.Equal([0, 1], KQ_Util.Pick([3, 4], iCount: 2)!);

        // Indices with the weight 0 are never picked.
        Assert.Null(KQ_Util.Pick([0, 0, 0], iCount: 1));

        // The first random number of the seed is still unused.
        Assert.Equal(FirstNumberOfSeed42, KQ_Util.Random());
    }

    [Fact]
    public void Drawing_a_number_below_1_uses_up_a_random_number_although_the_result_is_always_0()
    {
        KQ_Util.RandomSeed(42);

        Assert.Equal(0, KQ_Util.Random(1));

        // The next random number is the second one of the seed.
        Assert.Equal(SecondNumberOfSeed42, KQ_Util.Random());
    }

    [Fact]
    public void Weighted_picks_are_all_different_and_have_a_positive_weight()
    {
        int[] weights = [10, 0, 30, -5, 60];
        KQ_Util.RandomSeed(42);

        var indices = KQ_Util.Pick(weights, iCount: 3)!;

        // Only these three indices have a positive weight. With this seed, they are picked in this order.
        Assert.Equal([4, 0, 2], indices);
    }

    [Fact]
    public void The_weights_divide_the_random_numbers_among_the_indices()
    {
        // The weights add up to 100, so a number below 100 is drawn. With this seed, it is 66.
        int[] weights = [66, 1, 33];
        KQ_Util.RandomSeed(42);
        Assert.Equal(66, KQ_Util.Random(100));

        KQ_Util.RandomSeed(42);
        var indices = KQ_Util.Pick(weights, iCount: 1)!;

        // Index 0 is picked for the 66 numbers from 0 to 65, and index 1 only for the number 66.
        Assert.Equal([1], indices);
    }

    [Fact]
    public void Fewer_indices_are_picked_if_not_enough_have_a_positive_weight()
    {
        int[] weights = [0, 5, 0];

        Assert.Equal([1], KQ_Util.Pick(weights, iCount: 2)!);
    }

    [Fact]
    public void Nothing_is_picked_if_no_weight_is_positive()
    {
        int[] weights = [0];

        Assert.Null(KQ_Util.Pick(weights, iCount: 1));
    }

    [Fact]
    public void Nothing_is_picked_if_no_index_is_wanted()
    {
        int[] weights = [1, 2];

        Assert.Null(KQ_Util.Pick(weights, iCount: 0));
    }

    [Fact]
    public void For_a_random_point_the_direction_is_drawn_first_and_then_the_distance()
    {
        const float Radius = 10;
        var centre = new Vector3(1, 2, 3);

        // Draw the same two random numbers as the game will.
        KQ_Util.RandomSeed(42);
        int degrees = KQ_Util.Random(360);
        int percentOfRadius = KQ_Util.Random(101);

        KQ_Util.RandomSeed(42);
        var point = KQ_Util.Pick(centre, Radius);

        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
        var direction = new Vector3(sin, 0, cos);
        var expected = centre + direction * Radius * percentOfRadius / 100;
        Assert.InRange(Vector3.Distance(expected, point), 0, 0.001f);
    }

    [Fact]
    public void The_id_of_a_shared_object_consists_of_its_number_and_the_kind_and_id_of_its_host()
    {
        const int Unit = 2;
        long id = KQ_Util.ToNetObjID(KQ_NetOBJType.Unit, lHostID: 123, lObjID: 45);

        // These are the digits of the number 45, the kind 2 (a unit) and the host 123.
        Assert.Equal(45_02_000123, id);

        Assert.Equal(45, KQ_Util.ToObjID(id));
        Assert.Equal(Unit, KQ_Util.ToNetHostTYPE(id));
        Assert.Equal(123, KQ_Util.ToNetHostID(id));
    }

    [Theory]
    [InlineData(300, 50, 100)] // Without the bonus, it would be 200.
    [InlineData(300, 0, 0)]
    public void GetIncreasedValue_returns_how_much_a_bonus_has_added_to_a_total(
        float total,
        float bonusPercent,
        float added
    ) => Assert.Equal(added, KQ_Util.GetIncreasedValue(total, bonusPercent));
}
