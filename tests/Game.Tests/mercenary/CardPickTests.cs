namespace Orvane.Game.Tests;

/// <summary>
/// Tests the game in which a player picks one of five cards. The service has drawn the prize before. Whichever card the
/// player picks, it shows that prize, and the other cards show what the player could have won.
/// </summary>
public sealed class CardPickTests : GameClient
{
    private static readonly Card[] OtherCards =
    [
        new(Resource: 1, Count: 1000),
        new(Resource: 1, Count: 2500),
        new(Resource: 101, Count: 5),
        new(Resource: 103, Count: 7),
    ];

    private static readonly Card Prize = new(Resource: 2, Count: 10, IsPrize: true);

    [Fact]
    public void While_the_cards_are_still_being_shuffled_none_can_be_picked()
    {
        const int spacing = 208;
        var view = Deal([.. OtherCards, Prize]);
        Picture("dealt");

        // After the cards have been shuffled, this key picks the first one.
        Press(Key.Digit1);

        // A picked card would lie in the middle and show its face, but all five still lie side by side.
        WaitForPick();
        Picture("spread");
        Assert.Equal(
            [-2 * spacing, -spacing, 0, spacing, 2 * spacing],
            FromLeftToRight(view).Select(card => MathF.Round(card.LocalPosition.X))
        );
        Assert.DoesNotContain(view.m_vFaces, face => face.Active);
    }

    [Fact]
    public void The_card_game_cannot_be_closed_before_the_player_has_picked_a_card()
    {
        var view = Deal([.. OtherCards, Prize]);
        Assert.False(CanTap("close"));

        WaitForPick();
        Press(Key.Escape);
        Assert.True(view.Exists());
        Assert.False(CanTap("close"));

        // After a pick, the same key closes it.
        Press(Key.Digit1);
        WaitFor(() => CanTap("close"));
        Press(Key.Escape);
        WaitFor(() => !view.Exists());
    }

    /// <summary>The service has drawn the prize before, so it is on whichever card the player picks.</summary>
    [Fact]
    public void The_first_card_that_the_player_picks_shows_the_prize()
    {
        var view = Deal([.. OtherCards, Prize]);
        WaitForPick();
        int pickedCard = CardWithNumber(1, view);

        Tap(view.m_vCardCollider[pickedCard].Owner);

        // The player has only one pick, so the key for the third card does nothing.
        Press(Key.Digit3);

        AssertPrizeIsOn(pickedCard, view);
    }

    [Fact]
    public void The_player_can_pick_a_card_and_close_the_game_with_the_keyboard()
    {
        var view = Deal([.. OtherCards, Prize]);
        WaitForPick();
        int fifthCard = CardWithNumber(5, view);

        Press(Key.Digit5);
        AssertPrizeIsOn(fifthCard, view);

        Press(Key.Enter);
        WaitFor(() => !view.Exists());
    }

    [Fact]
    public void If_the_prize_is_a_jackpot_only_the_picked_card_has_an_effect()
    {
        var view = Deal([.. OtherCards, Prize with { IsJackpot = true }]);
        WaitForPick();
        int firstCard = CardWithNumber(1, view);

        Press(Key.Digit1);
        WaitFor(() => CanTap("close"));

        Picture("jackpot");
        var cardsWithEffect = Enumerable.Range(0, 5).Where(card => view.m_vHitEffects![card]!.Active);
        Assert.Equal([firstCard], cardsWithEffect);
    }

    /// <summary>The service should always send four other cards and one prize.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(5, 0)]
    [InlineData(2, 1)]
    [InlineData(6, 1)]
    [InlineData(4, 2)]
    public void A_card_game_with_a_wrong_number_of_cards_shows_its_prize_and_can_be_closed(int otherCards, int prizes)
    {
        var view = Deal([.. Enumerable.Repeat(OtherCards[0], otherCards), .. Enumerable.Repeat(Prize, prizes)]);

        // Correct cards would have been shuffled by now, and the player would have to pick one.
        Wait(4);

        bool hasPrize = prizes > 0;
        Assert.Equal(hasPrize, Shows($"{Prize.Count}"));

        Tap("close");
        WaitFor(() => !view.Exists());
    }

    private static IEnumerable<SceneObject> FromLeftToRight(KQ_MiniGameReward view) =>
        view.m_vCards.OrderBy(card => card.LocalPosition.X);

    /// <summary>Returns the index of a card. The cards have the numbers 1 to 5, from left to right.</summary>
    private static int CardWithNumber(int number, KQ_MiniGameReward view) =>
        Array.IndexOf(view.m_vCards, FromLeftToRight(view).ElementAt(number - 1));

    private void AssertPrizeIsOn(int pickedCard, KQ_MiniGameReward view)
    {
        WaitFor(() => CanTap("close"));
        Picture("picked");

        // The picked card shows the 10 of the prize, and the other four show what could have been won.
        Assert.Equal("10", view.m_vIconCards[pickedCard].m_vMaterialItemLabel!.PlainText);

        var countsOnCards = view.m_vIconCards.Select(card => card.m_vMaterialItemLabel!.PlainText);
        Assert.Equal(["1,000", "10", "2,500", "5", "7"], countsOnCards.Order());

        Assert.DoesNotContain(view.m_vHitEffects!, effect => effect!.Active);
        Assert.All(view.m_vFaces, face =>
            Assert.True(UiCanvas.ToScreen(face).GetDeterminant() > 0, "A face is mirrored.")
        );
    }

    /// <summary>Waits until the player can pick a card.</summary>
    private void WaitForPick()
    {
        WaitFor(() => Shows("Pick a card."), frames: 200);
        Wait(0.5f);
    }

    private KQ_MiniGameReward Deal(Card[] cards)
    {
        GoTo("dev_dialogs");
        var rows = JsonNode.Array(cards.Select(card => card.ToRow()));
        return KQ_MiniGameReward.Open(rows, SHOW_ACTION_TYPE.MiniGame)!;
    }

    /// <summary>A card as the service describes it.</summary>
    private sealed record Card(int Resource, int Count, bool IsPrize = false, bool IsJackpot = false)
    {
        public JsonNode ToRow()
        {
            var row = JsonNode.Object();
            KQ_JSONCtrl.Set(row, "ID", Resource);
            KQ_JSONCtrl.Set(row, "Count", Count);
            KQ_JSONCtrl.Set(row, "HIT", IsJackpot ? 1 : 0);
            KQ_JSONCtrl.Set(row, "Fake", IsPrize ? 0 : 1);
            return row;
        }
    }
}
