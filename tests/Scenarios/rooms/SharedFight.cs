using System.Reflection;
using Orvane.Service;
using static Orvane.Scenarios.AbsentPartyMemberScenarios;

namespace Orvane.Scenarios;

/// <summary>
/// A shared fight for <see cref="AbsentPlayerOutcomeScenarios"/> and <see cref="AbsentPartyMemberScenarios"/>, which
/// create a new object for each test. Each mode has a subclass. It says how players enter, which moments decide the
/// fight, and when the room asks a client to do something or uses its list of players.
/// </summary>
internal abstract class SharedFight
{
    public static IEnumerable<SharedFight> All =>
        Assembly
            .GetExecutingAssembly()
            .GetTypes()
            .Where(type => type.IsSubclassOf(typeof(SharedFight)))
            .Select(type => (SharedFight)Activator.CreateInstance(type)!);

    public static SharedFight Create(string className) => All.First(fight => fight.GetType().Name == className);

    public abstract KQ_StageType Kind { get; }

    /// <summary>Number of players who can be absent at the same time, in addition to those who stay.</summary>
    public virtual int Absentees => 6;

    /// <summary>Number of players who stay, one of each team.</summary>
    public virtual int Stayers => 1;

    public virtual ServiceSetup? Setup => new() { Timetable = true };

    /// <summary>Moments that decide the fight, in the order in which they happen.</summary>
    public abstract IEnumerable<Moment> Moments { get; }

    /// <summary>
    /// Questions in the order in which the room asks them. Empty if another class tests them for the same mode.
    /// </summary>
    public virtual IEnumerable<Question> Questions => [];

    /// <summary>
    /// Absences to test. Each inner array is one test run, with one absent player per entry and one more who stays.
    /// </summary>
    public virtual Gap[][] Gaps =>
        [
            [Gap.ShortSleep, Gap.LongSleep, Gap.Crash],
        ];

    /// <summary>Takes the given number of players into the same fight.</summary>
    public abstract Player[] Enter(Scenario scenario, int count);

    /// <summary>Takes a player who has restarted the game from the town back into the fight.</summary>
    public virtual void EnterAgain(Player player) => throw new NotSupportedException("Nobody comes back to it.");

    /// <summary>Describes the party members that a player sees, each with their team.</summary>
    public virtual string Party(Player player) =>
        KQ_UIBase.a_vCurrentUI is KQ_UIBaseMMO screen
            ? string.Join(", ", screen.a_vDicCHARs.Values.Select(Describe).Order())
            : "";

    protected virtual string Describe(KQ_CharacterCtrl one) => $"{one.m_strNickName} of team {one.m_btTEAM}";

    /// <summary>Starts players with the names P0, P1 and so on, who enter the stage.</summary>
    protected static Player[] Join(
        Scenario scenario,
        int count,
        int level,
        int stage,
        Action<Hero, Ledger>? prepare = null
    )
    {
        var players = new Player[count];
        for (int number = 0; number < count; number++)
        {
            var player = scenario.StartHero(level: level, nickname: $"P{number}", prepare: prepare);
            players[number] = Join(player, stage);
        }

        return players;
    }

    /// <summary>Enters the stage with automatic play off, so that only the tested moment decides the outcome.</summary>
    protected static Player Join(Player player, int stage) => player.StopAutoPlay().EnterStage(stage);

    /// <summary>Returns the headline of the result window after a victory, or null if there is none.</summary>
    protected static string? Ending(Player player) =>
        KQ_UIBase.a_vCurrentUI is KQ_PlayUI stage && stage.a_vResultUI.OrNull() is { HasWon: true } window
            ? window.m_vHeadline!.Text
            : null;

    /// <summary>Returns a living unit as the player sees it, or null if it is dead or not there.</summary>
    protected static KQ_UnitBase? Living(Player player, int id)
    {
        var stage = player.InGame(() => KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull();
        var unit = stage?.FindUnit<KQ_UnitBase>(id).OrNull();
        return unit == null || unit.IsDie() ? null : unit;
    }

    /// <summary>Makes every player hit the boss equally hard.</summary>
    protected void Share(Player[] players, int boss)
    {
        foreach (var player in players)
            player.WaitFor(() => Living(player, boss) != null, frames: 3000, Player.FightFrameSeconds);

        foreach (var player in players)
        {
            var target = Living(player, boss)!;
            player.ReportHit(target, damage: SideOf(player) * target.a_iMaxHP / 10);
        }

        players[0].Wait(0.5f);
    }

    /// <summary>Returns 1, or -1 if the player's hits heal the boss.</summary>
    protected virtual int SideOf(Player player) => 1;

    /// <summary>
    /// Returns how much of a resource the bosses have dropped for an account, both in the town and in the mailbox.
    /// </summary>
    protected static object DropsOf(LocalService service, long account, KQ_ResourceType type)
    {
        long inTown = service.Db.QueryScalar<long>(
            $"SELECT coalesce(sum(count), 0) FROM drop_store WHERE account = {account} AND resource = {(int)type}"
        );
        long inMail = Mailbox.GetMails(service, account).Where(mail => mail.Resource == type).Sum(mail => mail.Count);
        return inTown + inMail;
    }

    /// <summary>A moment that decides the fight, such as the death of the boss.</summary>
    /// <param name="Prepare">Runs while all players are present.</param>
    /// <param name="Decide">Causes the moment while the others are absent. Its player is one of those who stay.</param>
    /// <param name="Outcome">Returns what a player sees in the end, or null until then.</param>
    /// <param name="Pay">Returns what an account has been paid, without random rewards.</param>
    internal sealed record Moment(
        string Name,
        Action<Scenario, Player[]> Prepare,
        Action<Scenario, Player> Decide,
        Func<Player, string?> Outcome,
        Func<LocalService, long, object> Pay
    );

    /// <summary>
    /// Something that the room asks one client to do for all players, or calculates from its participants.
    /// </summary>
    /// <param name="Prepare">Runs while all players are present.</param>
    /// <param name="Ask">Causes the question while the others are absent. The last player is the one who stays.</param>
    /// <param name="Answer">Returns what a player sees in the end, or null until then.</param>
    /// <param name="IsAnswerBrief">True if players who return late have missed the answer.</param>
    internal sealed record Question(
        string Name,
        Action<Scenario, Player[]> Prepare,
        Action<Scenario, Player[]> Ask,
        Func<Player, string?> Answer,
        bool IsAnswerBrief = false
    );
}
