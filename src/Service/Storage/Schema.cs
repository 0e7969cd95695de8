namespace Orvane.Service;

/// <summary>
/// The history of the database. A file's schema number says how many of these scripts it has had, so a released script is never
/// changed or moved: a feature keeps its own beside its handlers and adds it at the end.
/// </summary>
public static class Schema
{
    public static IReadOnlyList<string> Upgrades { get; } =
    [
        StoredAnswers.Tables,
        RoomPass.Tables,
        Account.Tables,
        SignIn.Tables,
        Resources.Tables,
        SaveCalls.Tables,
        Characters.Tables,
        Items.Tables,
        Skills.Tables,
        StageRecords.Tables,
        AncientForce.Tables,
        Guilds.Tables,
        Missions.Tables,
        StoredAnswers.LastAnswerTable,
    ];
}
