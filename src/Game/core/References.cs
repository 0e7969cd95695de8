namespace Orvane.Game;

/// <summary>
/// For the arrays of objects that layouts fill, where the array, an entry or the index may be missing.
/// </summary>
public static class References
{
    /// <summary>The entry if there is such a one and it still exists.</summary>
    public static T? At<T>(this IReadOnlyList<T?>? vList, int iIndex)
        where T : EngineObject => iIndex >= 0 && iIndex < vList?.Count ? vList[iIndex].OrNull() : null;

    /// <summary>Shows that one entry and hides the others; an index outside hides all.</summary>
    public static void ShowOnly(this IReadOnlyList<SceneObject?>? vList, int iIndex)
    {
        for (var i = 0; i < vList?.Count; i++)
            vList[i].OrNull()?.SetActive(i == iIndex);
    }

    public static void HideAll(this IReadOnlyList<SceneObject?>? vList) => vList.ShowOnly(-1);
}
