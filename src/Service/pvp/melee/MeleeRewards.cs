using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// The rewards of the free fight, and the box that players open for melee points. Heroes fight in bands of similar
/// arena leagues. Each band has a stage of its own.
/// </summary>
public static class MeleeRewards
{
    // The grades of free fights whose reward has not been claimed. They are stored because clients leave the room
    // before they claim, and the service can restart in the meantime.
    [Migration("melee_award")]
    internal const string Tables = """
        CREATE TABLE melee_award (character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE, grade INTEGER NOT NULL)
        """;

    private const string MailHeading = "text_key_mail_melee_reward";

    private static KQ_GlobalChartMGR Charts => KQ_GlobalChartMGR.a_inst;

    /// <summary>
    /// Returns the stage in which a hero takes part in free fights. The stage table has one for each band, in the order
    /// of the bands.
    /// </summary>
    public static int StageOf(Hero hero)
    {
        var stages = Charts
            .GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage.a_eType == KQ_StageType.freefight);
        return stages.ElementAt(BandOf(hero).Index).a_iID;
    }

    /// <summary>Creates the row from which the arena's menu shows the hero's free fight.</summary>
    public static ReplyRow CreateRow(Hero hero)
    {
        var band = BandOf(hero).Row;
        return new ReplyRow
        {
            ["Min"] = band.a_eMinLeague,
            ["Max"] = band.a_eMaxLeague,
            ["Stage"] = StageOf(hero),
            ["MeleePoint"] = MercenaryRecord.Load(hero).MeleePoints,
        };
    }

    /// <summary>
    /// Stores which grade a hero has reached with the points of a free fight, until the player claims the reward.
    /// </summary>
    public static void StoreGrade(Hero hero, int points)
    {
        var grade = KQ_MeleeGradeData.GetCurrentMeleeGradeData(BandOf(hero).Row.a_eMaxLeague, points);
        if (grade == null)
            return;

        hero.Service.Db.Execute(
            $"INSERT OR REPLACE INTO melee_award (character, grade) VALUES ({hero.Serial}, {grade.a_iID})"
        );
    }

    /// <summary>
    /// Pays the reward of the last free fight. The client also reports a grade, but only the stored one counts.
    /// </summary>
    [Answers(KQ_API.kq_melee_reward)]
    internal static Reply Claim(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var ledger = call.LedgerOf(hero.Account);
        var grade = ClaimGrade(hero);
        if (grade != null)
        {
            PayPoints(hero, grade);

            // This sends by mail what the account has no room for.
            ledger.GrantInFull(grade.a_eRewardType01, grade.a_iRewardValue01, MailHeading);
        }

        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["Melee Point"] = MercenaryRecord.Load(hero).MeleePoints });
    }

    /// <summary>
    /// Opens a box that is bought with melee points, the points for free fights. The player gets one of five cards.
    /// </summary>
    [Answers(KQ_API.kq_melee_point_reward)]
    internal static Reply OpenBox(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var ledger = call.LedgerOf(hero.Account);
        var record = MercenaryRecord.Load(hero);
        int price = (int)KQ_FormulaData.GetRewardMeleeBoxPoint();
        Refusal.ThrowUnless(record.MeleePoints >= price);
        record.MeleePoints -= price;
        record.Save();

        (Card Card, int Weight)[] cards =
        [
            (new Card(odin, 150, IsJackpot: true), 1),
            (new Card(odin, 40), 5),
            (new Card(gold, 60_000), 5),
            (new Card(Prize.DrawHalcon(), 60), 5),
            (new Card(free_fight_buff_ticket, 10), 4),
        ];
        var cardRows = CardPick.Deal(ledger, cards);
        return new Reply()
            .AddTable(new ReplyRow { ["Melee Point"] = record.MeleePoints })
            .AddTable(ledger.ChangedResources)
            .AddTable(cardRows);
    }

    /// <summary>Mails the unclaimed rewards as soon as the next free fight is announced or begins.</summary>
    [EventListener]
    internal static void MailUnclaimed(PhaseBegan began)
    {
        var service = began.Service;
        if (began.Occurrence.Row.Name != FieldHours.FreeFightName)
            return;

        foreach (long serial in service.Db.QueryColumn<long>($"SELECT character FROM melee_award"))
        {
            var hero = Hero.FindById(service, serial);
            if (hero == null)
                continue;

            var grade = ClaimGrade(hero);
            if (grade == null)
                continue;

            // Mail cannot contain points, so they are paid at once.
            PayPoints(hero, grade);
            if (grade.a_iRewardValue01 <= 0)
                continue;

            var mail = new Mail(MailHeading, grade.a_eRewardType01, grade.a_iRewardValue01);
            new Ledger(service, hero.Account, "free fight").SendMailAndNotify(mail);
        }
    }

    [ServiceCommand("gives a player's hero melee points")]
    public static string Melee(LocalService service, Account nickname, int points)
    {
        var hero = Hero.FindCurrent(service, nickname.Serial);
        if (hero == null)
            return "That player has no hero.";

        AddPoints(hero, Math.Max(0, points));
        return ServiceCommands.Done;
    }

    /// <summary>Returns the last band whose lowest league the hero has reached, and its index.</summary>
    private static (int Index, KQ_MeleeLeague Row) BandOf(Hero hero)
    {
        var league = ArenaStandings.GetStanding(hero.Service.Db, hero).League;
        return Charts
            .GetRows<KQ_MeleeLeague>(KQ_ChartType.MeleeLeague)
            .Index()
            .Last(band => band.Item.a_eMinLeague <= league);
    }

    /// <summary>
    /// Returns the grade that a hero has reached in the last free fight, and deletes it, so that its reward is paid
    /// only once. Returns null if it has been claimed before.
    /// </summary>
    private static KQ_MeleeGradeData? ClaimGrade(Hero hero)
    {
        var db = hero.Service.Db;
        int gradeId = db.QueryScalar<int>($"SELECT grade FROM melee_award WHERE character = {hero.Serial}");
        db.Execute($"DELETE FROM melee_award WHERE character = {hero.Serial}");
        return Charts.GetData<KQ_MeleeGradeData>(KQ_ChartType.MeleeGrade, gradeId);
    }

    /// <summary>Pays the melee and arena points of a grade. They are only a part of its reward.</summary>
    private static void PayPoints(Hero hero, KQ_MeleeGradeData grade)
    {
        AddPoints(hero, grade.a_iRewardMellePoint);
        if (grade.a_iRewardArenaPoint > 0)
            ArenaStandings.AddPoints(hero, grade.a_iRewardArenaPoint);
    }

    private static void AddPoints(Hero hero, int points)
    {
        var record = MercenaryRecord.Load(hero);
        record.MeleePoints += points;
        record.Save();
    }
}
