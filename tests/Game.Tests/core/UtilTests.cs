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
    [InlineData(int.MinValue, 1976681210, 551155468, 1558548151)]
    public void A_random_seed_gives_the_same_numbers_on_all_clients(int seed, int first, int second, int hundredth)
    {
        // All clients of a room must see the same fight, so these numbers must never change.
        KQ_Util.RandomSeed(seed);

        var numbers = Enumerable.Range(0, 100).Select(_ => KQ_Util.Random()).ToList();

        Assert.Equal(first, numbers[0]);
        Assert.Equal(second, numbers[1]);
        Assert.Equal(hundredth, numbers[99]);
    }

    [Fact]
    public void Nothing_is_drawn_at_random_if_there_is_only_one_choice()
    {
        KQ_Util.RandomSeed(42);

        // A range ends before its second number. The other calls pick two of two indices, and one of none.
        Assert.Equal(5, KQ_Util.Random(5, 6));
        Assert.Equal([0, 1], KQ_Util.Pick([3, 4], iCount: 2)!);
        Assert.Null(KQ_Util.Pick([0, 0, 0], iCount: 1));

        // The first number of the seed is still unused.
        Assert.Equal(FirstNumberOfSeed42, KQ_Util.Random());
    }

    [Fact]
    public void A_number_below_1_is_drawn_although_it_can_only_be_0()
    {
        KQ_Util.RandomSeed(42);

        Assert.Equal(0, KQ_Util.Random(1));

        // The first number of the seed is used up, so the second one follows.
        Assert.Equal(SecondNumberOfSeed42, KQ_Util.Random());
    }

    [Fact]
    public void Weighted_picks_are_all_different_and_have_a_positive_weight()
    {
        KQ_Util.RandomSeed(42);

        // The result contains the indices of the weights 60, 10 and 30, in the order in which they were picked.
        Assert.Equal([4, 0, 2], KQ_Util.Pick([10, 0, 30, -5, 60], iCount: 3)!);
    }

    [Fact]
    public void An_index_is_picked_if_the_random_number_falls_into_its_part_of_all_weights()
    {
        // The first random number of this seed is 66.9 percent. The second index has the part from 66 to 67 percent.
        KQ_Util.RandomSeed(42);

        Assert.Equal([1], KQ_Util.Pick([66, 1, 33], iCount: 1)!);
    }

    /// <summary>The list contains the weights of the indices 0, 1 and 2.</summary>
    [Fact]
    public void Fewer_indices_are_picked_if_not_enough_have_a_positive_weight() =>
        Assert.Equal([1], KQ_Util.Pick([0, 5, 0], iCount: 2)!);

    [Fact]
    public void Nothing_is_picked_if_no_weight_is_positive_or_no_index_is_wanted()
    {
        // The first argument has the weights, and the second says how many indices are wanted.
        Assert.Null(KQ_Util.Pick([0], iCount: 1));
        Assert.Null(KQ_Util.Pick([1, 2], iCount: 0));
    }

    [Fact]
    public void A_random_point_is_drawn_by_its_direction_and_then_by_its_distance()
    {
        const float Radius = 10;
        var centre = new Vector3(1, 2, 3);
        KQ_Util.RandomSeed(42);

        // Draw the two numbers here first, and then let the game draw them again.
        float angle = float.DegreesToRadians(KQ_Util.Random(360));
        float distance = KQ_Util.Random(101) / 100f * Radius;
        KQ_Util.RandomSeed(42);

        var point = KQ_Util.Pick(centre, Radius);

        var expected = centre + distance * new Vector3(MathF.Sin(angle), 0, MathF.Cos(angle));
        Assert.InRange(Vector3.Distance(expected, point), 0, 0.001f);
    }

    [Fact]
    public void The_id_of_a_shared_object_contains_the_kind_and_id_of_its_host_and_its_number()
    {
        long id = KQ_Util.ToNetObjID(KQ_NetOBJType.Unit, lHostID: 123, lObjID: 45);

        // The digits are the number 45, the kind 02 and the host 000123. Together, they need more than 32 bits.
        Assert.Equal(4_502_000_123, id);
        Assert.Equal((int)KQ_NetOBJType.Unit, KQ_Util.ToNetHostTYPE(id));
        Assert.Equal(123, KQ_Util.ToNetHostID(id));
        Assert.Equal(45, KQ_Util.ToObjID(id));
    }

    [Theory]
    [InlineData(120, 20, 20)] // 100 and a bonus of 20 percent
    [InlineData(120, 0, 0)] // There is no bonus.
    public void GetIncreasedValue_returns_the_part_of_a_total_that_comes_from_a_bonus(
        float total,
        float bonusPercent,
        float bonus
    ) => Assert.Equal(bonus, KQ_Util.GetIncreasedValue(total, bonusPercent));
}
