namespace Orvane.Game;

/// <summary>
/// Menus that the people in town open. <c>Territory</c> and <c>Guild</c> have no menu, because they have screens of
/// their own.
/// </summary>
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
