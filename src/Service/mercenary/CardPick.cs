namespace Orvane.Service;

/// <param name="IsJackpot">True if the client celebrates this card when the player turns it over.</param>
public sealed record Card(KQ_ResourceType Type, int Count, bool IsJackpot = false);

/// <summary>
/// A reward that the game shows as one of five cards. The service draws and pays the reward first. The client then
/// shows it on whichever card the player picks.
/// </summary>
public static class CardPick
{
    public const int Cards = 5;

    /// <summary>
    /// Draws one of the cards by their weights and pays it. What the account has no room for is sent by mail. Returns
    /// the rows from which the client shows all five cards.
    /// </summary>
    public static List<ReplyRow> Deal(Ledger ledger, IReadOnlyList<(Card Card, int Weight)> cards)
    {
        int wonIndex = DrawIndex(cards);
        var wonCard = cards[wonIndex].Card;
        ledger.GrantInFull(wonCard.Type, wonCard.Count, "text_key_mail_card_prize");

        var otherCards = cards.Where((_, index) => index != wonIndex).Select(entry => entry.Card);
        return CreateRows(wonCard, otherCards);
    }

    /// <summary>Creates a row for each card, beginning with the one that has been paid.</summary>
    public static List<ReplyRow> CreateRows(Card wonCard, IEnumerable<Card> otherCards)
    {
        List<ReplyRow> rows = [CreateRow(wonCard, isFake: false)];
        rows.AddRange(otherCards.Select(card => CreateRow(card, isFake: true)));
        return rows;
    }

    /// <summary>Draws a card by the weights, and returns its index.</summary>
    private static int DrawIndex(IReadOnlyList<(Card Card, int Weight)> cards)
    {
        int remainingWeight = LocalRandom.Range(0, cards.Sum(entry => entry.Weight));
        int index = 0;
        while (remainingWeight >= cards[index].Weight)
        {
            remainingWeight -= cards[index].Weight;
            index++;
        }

        return index;
    }

    private static ReplyRow CreateRow(Card card, bool isFake) =>
        new()
        {
            ["ID"] = card.Type,
            ["Count"] = card.Count,
            ["HIT"] = card.IsJackpot,
            ["Fake"] = isFake,
        };
}
