namespace Orvane.Service;

/// <summary>
/// One of the five prizes of the training game. The fire halcon stands for a halcon of a random element.
/// </summary>
[ServiceTable("training_card")]
public sealed record TrainingCard(int Id, KQ_ResourceType Resource, int Count, int Weight, bool Hit);

/// <summary>
/// The training game runs in the client. The service limits the score that the client reports, and pays the prizes.
/// </summary>
internal static class Training
{
    private const int MaxScorePerSecond = 2000;

    /// <summary>
    /// Seconds that the client can report more than have passed, because the service counts whole seconds only.
    /// </summary>
    private const double Tolerance = 5;

    private const int PrizesPerDay = 5;
    private const int TargetNotReached = -1;

    /// <summary>What all five cards show when the player has already had all prizes of the day.</summary>
    private static readonly Card ConsolationCard = new(KQ_ResourceType.gold, 200);

    /// <summary>Stores how far the player has come, when they leave the training game before its end.</summary>
    [Answers(KQ_API.kq_save_mini_game)]
    public static Reply Save(WebCall call)
    {
        var record = UpdateRecord(Hero.GetForUpdate(call), call.Int("iScore"), call.Float("fPlayTime"));
        record.Save();
        return new Reply().AddTable(CreateRow(record));
    }

    /// <summary>
    /// Ends a game of the mercenaries' training, and pays one of five cards. The call names the grade (the difficulty)
    /// of the game, whose target score must have been reached. The cards only have good prizes for the first few wins
    /// of a day.
    /// </summary>
    [Answers(KQ_API.kq_mini_game_clear)]
    public static Reply Clear(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var record = UpdateRecord(hero, call.Int("iScore"), call.Float("fTime"));
        var playedGrade = KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(
            KQ_ChartType.MiniGame,
            call.Int("iMercenaryGrade")
        );
        bool isTargetReached = playedGrade != null && record.Score >= playedGrade.a_iClearScore;
        Refusal.ThrowUnless(isTargetReached, TargetNotReached);

        var ledger = call.LedgerOf(hero.Account);
        var cardRows = CardPick.Deal(ledger, CreateCardsForWin(call.Service, record, playedGrade!.a_iID));
        CountWin(record);
        record.Save();
        return new Reply().AddTable(CreateRow(record)).AddTable(ledger.ChangedResources).AddTable(cardRows);
    }

    /// <summary>
    /// Creates the five cards for a game that the hero has just won. After the good prizes of the day, all cards show
    /// the same small one.
    /// </summary>
    private static List<(Card, int Weight)> CreateCardsForWin(
        LocalService service,
        MercenaryRecord record,
        int playedGrade
    )
    {
        if (record.ClearsToday >= PrizesPerDay)
            return CreateConsolationCards();

        // The prize grows with the grade, but not beyond the grade that the hero has really reached.
        int reachedGrade = KQ_MiniGameData.GradeAfter(record.Clears)?.a_iID ?? 1;
        return CreateCards(service, Math.Min(playedGrade, reachedGrade));
    }

    /// <summary>Counts a game that the hero has won. The next one begins without a score.</summary>
    private static void CountWin(MercenaryRecord record)
    {
        record.Score = 0;
        record.PlayTime = 0;
        record.Clears++;
        record.ClearsToday++;
    }

    /// <summary>
    /// Returns a hero's record with the score and play time that the client reports for the present training game. Both
    /// begin at 0 after each win. The play time cannot have grown more than the time that has passed, and the score not
    /// more than is possible in that time. The caller has to save the record.
    /// </summary>
    private static MercenaryRecord UpdateRecord(Hero hero, int score, float playTime)
    {
        var record = MercenaryRecord.Load(hero);
        double maxPlayTime = record.PlayTime + SecondsSinceLastReport(hero, record) + Tolerance;
        float possiblePlayTime = (float)Math.Clamp(playTime, 0, maxPlayTime);
        double newSeconds = Math.Max(0.0, possiblePlayTime - record.PlayTime);
        double maxScore = record.Score + MaxScorePerSecond * newSeconds;

        record.LastReport = hero.Service.Now;
        record.Score = (int)Math.Clamp(score, 0, maxScore);
        record.PlayTime = possiblePlayTime;
        return record;
    }

    /// <summary>Returns the time since the client's last report, or since the login if there is none.</summary>
    private static double SecondsSinceLastReport(Hero hero, MercenaryRecord record)
    {
        var lastReport = record.LastReport
            ?? hero.Service.Db.QueryScalar<DateTime>($"SELECT last_login FROM account WHERE serial = {hero.Account}");

        // If the date of the machine has been set back since the last report, nobody knows how much time has passed.
        // Then the difference counts too, so that an honest player does not lose the score.
        return Math.Abs((hero.Service.Now - lastReport).TotalSeconds);
    }

    private static List<(Card, int Weight)> CreateCards(LocalService service, int grade) =>
        [.. service.Tables.Rows<TrainingCard>().Select(row => (CreateCard(row, grade), row.Weight))];

    private static List<(Card, int Weight)> CreateConsolationCards() =>
        [.. Enumerable.Repeat((ConsolationCard, 1), CardPick.Cards)];

    private static Card CreateCard(TrainingCard row, int grade)
    {
        var type = row.Resource == KQ_ResourceType.fire_halcon ? Prize.DrawHalcon() : row.Resource;
        return new(type, row.Count * grade, IsJackpot: row.Hit);
    }

    private static ReplyRow CreateRow(MercenaryRecord record) =>
        new() { ["Score"] = record.Score, ["Play Time"] = record.PlayTime };
}
