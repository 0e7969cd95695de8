using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A row in the list of places leads to whoever keeps its kind of stage; without one its button does nothing.
/// </summary>
public static class PlaceCheck
{
    public static IEnumerable<string> Faults(SceneObject layout) =>
        from list in layout.FindAll<KQ_ContentsMovePopupCtrl>(alsoInactive: true)
        from place in list.m_ePlaces
        where KQ_SquareUI.GetNPCType(place) == KQ_ContentsMoveNPCType.count
        select $"The place \"{place}\" leads to nobody: its mode names no Keeper";
}
