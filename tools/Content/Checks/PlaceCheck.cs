/*
 * Reports places in the lists of KQ_ContentsMovePopupCtrl for which GetNPCType returns count, the
 * value treated here as having no destination.
 */
using Orvane.Game;

namespace Orvane.Content;

public static class PlaceCheck
{
    public static IEnumerable<string> FindMistakes(SceneObject layout) =>
        from list in layout.FindAll<KQ_ContentsMovePopupCtrl>(alsoInactive: true)
        from place in list.m_ePlaces
        where KQ_SquareUI.GetNPCType(place) == KQ_ContentsMoveNPCType.count
        select $"The place \"{place}\" leads nowhere: its mode (StageMode) needs an EntranceNpc";
}
