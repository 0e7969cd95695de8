namespace Orvane.Game;

/// <summary>
/// Methods for arrays of objects that layouts fill. They accept a missing array, a missing entry and an index that is
/// out of range.
/// </summary>
public static class References
{
    /// <summary>Returns the entry at the index, or null if there is none or if it has been destroyed.</summary>
    public static T? At<T>(this IReadOnlyList<T?>? vList, int iIndex)
        where T : EngineObject => iIndex >= 0 && iIndex < vList?.Count ? vList[iIndex].OrNull() : null;

    /// <summary>
    /// Shows the entry at the index and hides all others. Hides all if the index is null or out of range.
    /// </summary>
    public static void ShowOnly(this IReadOnlyList<SceneObject?>? vList, int? iIndex)
    {
        for (var i = 0; i < vList?.Count; i++)
            vList[i].OrNull()?.SetActive(i == iIndex);
    }

    public static void HideAll(this IReadOnlyList<SceneObject?>? vList) => vList.ShowOnly(iIndex: null);
}
