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
    public void The_cards_are_dealt_face_down_and_cannot_be_picked_or_closed_before()
    {
        var view = Deal([.. OtherCards, Prize]);
        Picture("dealt");

        // While the cards are still being dealt, the key for the first card does nothing.
        Press(Key.Digit1);
        Assert.False(CanTap("close"));

        WaitFor(() => Shows("Pick a card."), frames: 200);
        Picture("spread");

        // The cards lie side by side.
        Assert.Equal(
            [-416, -208, 0, 208, 416],
            FromLeftToRight(view).Select(card => MathF.Round(card.LocalPosition.X))
        );
        // No card shows its face yet.
        Assert.DoesNotContain(view.m_vFaces, face => face.Active);

        // Escape does not close the window yet.
        Back();
        Assert.True(view.Exists());
        Assert.False(CanTap("close"));
    }

    /// <summary>The service has drawn the prize before, so it is on whichever card the player picks.</summary>
    [Fact]
    public void The_card_that_the_player_taps_shows_the_prize()
    {
        var view = DealAndWait([.. OtherCards, Prize]);
        int firstCard = Array.IndexOf(view.m_vCards, FromLeftToRight(view).First());

        Tap(view.m_vCardCollider[firstCard].Owner);

        AssertShowsPrize(view, firstCard);

        // Now the player can close the window.
        Press(Key.Escape);
        WaitFor(() => !view.Exists());
    }

    /// <summary>The service has drawn the prize before, so it is on whichever card the player picks.</summary>
    [Fact]
    public void A_card_can_also_be_picked_with_its_number_and_no_second_one_after_it()
    {
        var view = DealAndWait([.. OtherCards, Prize]);
        int lastCard = Array.IndexOf(view.m_vCards, FromLeftToRight(view).Last());

        Press(Key.Digit5);

        // The player has only one pick, so this key does nothing.
        Press(Key.Digit3);

        AssertShowsPrize(view, lastCard);
    }

    [Fact]
    public void A_jackpot_has_an_effect_and_closes_with_Enter()
    {
        var view = DealAndWait([.. OtherCards, Prize with { IsJackpot = true }]);
        int firstCard = Array.IndexOf(view.m_vCards, FromLeftToRight(view).First());

        // The player picks the first card with its number.
        Press(Key.Digit1);
        WaitFor(() => CanTap("close"));
        Picture("jackpot");

        // Only the picked card has the effect.
        var cardsWithEffect = Enumerable.Range(0, 5).Where(card => view.m_vHitEffects![card]!.Active);
        Assert.Equal([firstCard], cardsWithEffect);
        Press(Key.Enter);
        WaitFor(() => !view.Exists());
    }

    /// <summary>A correct game has four other cards and one prize.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(5, 0)]
    [InlineData(2, 1)]
    [InlineData(6, 1)]
    [InlineData(4, 2)]
    public void A_card_game_with_a_wrong_number_of_cards_can_still_be_closed(int otherCards, int prizes)
    {
        var view = Deal([.. Enumerable.Repeat(OtherCards[0], otherCards), .. Enumerable.Repeat(Prize, prizes)]);
        // A correct game would have dealt its cards by now.
        Wait(4);

        // If there is a prize, the player sees it anyway.
        Assert.Equal(prizes > 0, Shows($"{Prize.Count}"));

        Tap("close");
        WaitFor(() => !view.Exists());
    }

    private static IEnumerable<SceneObject> FromLeftToRight(KQ_MiniGameReward view) =>
        view.m_vCards.OrderBy(card => card.LocalPosition.X);

    private void AssertShowsPrize(KQ_MiniGameReward view, int pickedCard)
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

    private KQ_MiniGameReward DealAndWait(Card[] cards)
    {
        var view = Deal(cards);
        WaitFor(() => Shows("Pick a card."), frames: 200);
        Wait(0.5f);
        return view;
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
