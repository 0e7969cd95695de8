namespace Orvane.Game;

/// <summary>The menus that the people of the town open. Territory and guild have none.</summary>
public enum KQ_NpcPrepareMenu
{
    Subjugate,
    Battlefield,
    Dayli,
    Kaya,
    Raid,
    Arena,
    Territory,
    Guild,
    Count,
}
