using System.Reflection;
using Orvane.Service;
using static Orvane.Scenarios.AbsentPartyMemberScenarios;

namespace Orvane.Scenarios;

/// <summary>
/// A fight that many share, as <see cref="AbsentPlayerOutcomeScenarios"/> and <see cref="AbsentPartyMemberScenarios"/>
/// play it, with a new object each time. A mode joins by a class of its own: who takes part, what its room asks or
/// reckons on the way, and which moments decide something.
/// </summary>
internal abstract class SharedFight
{
    public static IEnumerable<SharedFight> All =>
        Assembly
            .GetExecutingAssembly()
            .GetTypes()
            .Where(type => type.IsSubclassOf(typeof(SharedFight)))
            .Select(type => (SharedFight)Activator.CreateInstance(type)!);

    public abstract KQ_StageType Kind { get; }

    /// <summary>How many can be away at once, beside those who stay.</summary>
    public virtual int Absentees => 6;

    /// <summary>One of each team.</summary>
    public virtual int Stayers => 1;

    public virtual ServiceSetup? Setup => new() { Timetable = true };

    /// <summary>In the order in which they come.</summary>
    public abstract IEnumerable<Moment> Moments { get; }

    /// <summary>In the order in which they come; none if another class asks them of the same mode.</summary>
    public virtual IEnumerable<Question> Questions => [];

    /// <summary>Those who are away at once as a question is put, beside the one who stays.</summary>
    public virtual Gap[][] Gaps =>
        [
            [Gap.Seconds, Gap.Long, Gap.Restart],
        ];

    /// <summary>Takes so many into one fight.</summary>
    public abstract Player[] Enter(Scenario scenario, int count);

    /// <summary>From the town, after he has started his game again.</summary>
    public virtual void EnterAgain(Player player) => throw new NotSupportedException("Nobody comes back to it.");

    /// <summary>Those whom a player has before him, each with his side.</summary>
    public virtual string Party(Player player) =>
        KQ_UIBase.a_vCurrentUI is KQ_UIBaseMMO screen
            ? string.Join(", ", screen.a_vDicCHARs.Values.Select(Describe).Order())
            : "";

    protected virtual string Describe(KQ_CharacterCtrl one) => $"{one.m_strNickName} of team {one.m_btTEAM}";

    protected static Player[] Join(
        Scenario scenario,
        int count,
        int level,
        int stage,
        Action<Hero, Ledger>? prepare = null
    ) =>
        [
            .. Enumerable
                .Range(0, count)
                .Select(i => Join(scenario.StartHero(level: level, nickname: $"P{i}", prepare: prepare), stage)),
        ];

    /// <summary>He stands still, so that only the moment decides.</summary>
    protected static Player Join(Player player, int stage)
    {
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        return player.EnterStage(stage);
    }

    /// <summary>The window of a fight that is over, by its headline.</summary>
    protected static string? Ending(Player player) =>
        KQ_UIBase.a_vCurrentUI is KQ_PlayUI stage && stage.a_vResultUI.OrNull() is { HasWon: true } window
            ? window.m_vHeadline!.Text
            : null;

    protected static KQ_UnitBase? Living(Player player, int id) =>
        player.Ask(() => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.FindUnit<KQ_UnitBase>(id)).OrNull() is { } unit
        && !unit.IsDie()
            ? unit
            : null;

    /// <summary>Everybody does as much to the boss.</summary>
    protected void Share(Player[] players, int boss)
    {
        Array.ForEach(players, player => player.WaitFor(() => Living(player, boss) != null, 3000, Player.FightFrame));
        Array.ForEach(players, player =>
            player.Strike(Living(player, boss)!, SideOf(player) * Living(player, boss)!.a_iMaxHP / 10)
        );
        players[0].Pass(0.5f);
    }

    /// <summary>1, or -1 for one whose blows heal the boss.</summary>
    protected virtual int SideOf(Player player) => 1;

    /// <summary>
    /// Of what bosses have dropped for an account, whether it still waits in the town or has come by mail.
    /// </summary>
    protected static object DropsOf(LocalService service, long account, KQ_ResourceType type) =>
        service.Db.QueryScalar<int>(
            $"SELECT coalesce(sum(count), 0) FROM drop_store WHERE account = {account} AND resource = {(int)type}"
        ) + Mailbox.GetMails(service, account).Where(mail => mail.Resource == type).Sum(mail => mail.Count);

    /// <param name="Prepare">While all are there.</param>
    /// <param name="Decide">By one who stays, while the others are away.</param>
    /// <param name="Outcome">What a player has before him in the end; none until then.</param>
    /// <param name="Pay">What an account has been paid, as far as it does not depend on chance.</param>
    internal sealed record Moment(
        string Name,
        Action<Scenario, Player[]> Prepare,
        Action<Scenario, Player> Decide,
        Func<Player, string?> Outcome,
        Func<LocalService, long, object> Pay
    );

    /// <summary>Something that the room has a game do for all, or reckons from who takes part.</summary>
    /// <param name="Prepare">While all are there.</param>
    /// <param name="Ask">By the clock or by the last, who stays while the others are away.</param>
    /// <param name="Answer">What a player has before him in the end; none until then.</param>
    /// <param name="Passes">Who comes back late has missed it.</param>
    internal sealed record Question(
        string Name,
        Action<Scenario, Player[]> Prepare,
        Action<Scenario, Player[]> Ask,
        Func<Player, string?> Answer,
        bool Passes = false
    );
}
