namespace Orvane.Game;

/// <summary>A number that a preset writes into its materials.</summary>
[LayoutRecord]
public class KQ_MaterialProperty
{
    /// <summary>Such as "_Glow".</summary>
    public string m_strName = "";

    /// <summary>The number.</summary>
    public float m_fValue;

    public string a_strName
    {
        get => m_strName;
        set => m_strName = value;
    }
    public float a_fValue
    {
        get => m_fValue;
        set => m_fValue = value;
    }
}

/// <summary>Another look for a view, such as the flash of a hit.</summary>
[LayoutRecord]
public class KQ_MaterialSet
{
    /// <summary>Written whenever the look is put on.</summary>
    public KQ_MaterialProperty?[]? m_vProperties;

    /// <summary>The number that gets the time at which the look is put on.</summary>
    public string m_strTimeProperty = "";

    /// <summary>The materials that replace the view's own.</summary>
    public Material?[]? m_vMaterials;

    private Material?[]? m_vINSTs;

    /// <summary>Copies once there are any, so that one unit's flash is not everybody's.</summary>
    public Material?[]? a_vMaterials => m_vINSTs ?? m_vMaterials;

    public static Texture? GetMainTexture(Material? vMaterial) => vMaterial.OrNull()?.Texture;

    public static void SetMainTexture(Material? vMaterial, Texture? vTexture) => vMaterial.OrNull()?.Texture = vTexture;

    public void InitINSTs()
    {
        if (m_vMaterials is { Length: > 0 })
            m_vINSTs ??= Array.ConvertAll(m_vMaterials, vMaterial => vMaterial.OrNull()?.Copy());
    }

    public void Release() => m_vINSTs = null;

    /// <summary>The copies take the textures of the view's own materials.</summary>
    public void ResetINSTs(Material?[]? vMaterials)
    {
        for (var i = 0; i < m_vINSTs?.Length; i++)
            SetMainTexture(m_vINSTs[i], GetMainTexture(vMaterials.At(i)));
    }

    public void ResetProperties()
    {
        foreach (var vMaterial in a_vMaterials ?? [])
        {
            vMaterial.OrNull()?.SetFloat(m_strTimeProperty, Time.SinceSceneLoad);
            foreach (var vProperty in m_vProperties ?? [])
                vMaterial.OrNull()?.SetFloat(vProperty?.a_strName ?? "", vProperty?.a_fValue ?? 0);
        }
    }
}
