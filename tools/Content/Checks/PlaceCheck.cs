using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Finds rows in the list of places that lead nowhere. Each row brings the player to the NPC at the entrance of a mode.
/// </summary>
public static class PlaceCheck
{
    /// <summary>Returns a message for each place of a layout whose mode has no NPC at its entrance.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from list in layout.FindAll<KQ_ContentsMovePopupCtrl>(alsoInactive: true)
        from place in list.m_ePlaces
        where KQ_SquareUI.GetNPCType(place) == KQ_ContentsMoveNPCType.count
        select $"The place \"{place}\" leads nowhere: its mode (StageMode) needs an EntranceNpc";
}
