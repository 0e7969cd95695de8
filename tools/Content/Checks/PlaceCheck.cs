using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A click on a game mode in the popup brings the player to the NPC who opens the mode. So each mode in the popup needs
/// an NPC.
/// </summary>
public static class PlaceCheck
{
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from list in layout.FindAll<KQ_ContentsMovePopupCtrl>(alsoInactive: true)
        from place in list.m_ePlaces
        where KQ_SquareUI.GetNPCType(place) == KQ_ContentsMoveNPCType.count
        select $"The place \"{place}\" leads nowhere: its mode (StageMode) needs an EntranceNpc";
}
