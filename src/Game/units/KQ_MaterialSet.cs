namespace Orvane.Game;

/// <summary>Value that a set of materials writes into its materials.</summary>
[LayoutRecord]
public class KQ_MaterialProperty
{
    /// <summary>Name of the value, such as "_Glow".</summary>
    public string m_strName = "";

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

/// <summary>Set of materials that replaces those of a renderer for a moment, such as the flash after a hit.</summary>
[LayoutRecord]
public class KQ_MaterialSet
{
    /// <summary>Values that are written whenever the set is shown.</summary>
    public KQ_MaterialProperty?[]? m_vProperties;

    /// <summary>Name of the value that gets the time at which the set is shown.</summary>
    public string m_strTimeProperty = "";

    /// <summary>Materials of the set.</summary>
    public Material?[]? m_vMaterials;

    /// <summary>Copies for this unit. Null until they have been created.</summary>
    private Material?[]? m_vINSTs;

    /// <summary>Copies of the materials. Without copies, a hit would make all units of the same kind flash.</summary>
    public Material?[]? a_vMaterials => m_vINSTs ?? m_vMaterials;

    public static Texture? GetMainTexture(Material? vMaterial) => vMaterial.OrNull()?.Texture;

    public static void SetMainTexture(Material? vMaterial, Texture? vTexture) => vMaterial.OrNull()?.Texture = vTexture;

    /// <summary>Creates the copies, if there are none yet.</summary>
    public void InitINSTs()
    {
        if (m_vMaterials is { Length: > 0 })
            m_vINSTs ??= Array.ConvertAll(m_vMaterials, vMaterial => vMaterial.OrNull()?.Copy());
    }

    public void Release() => m_vINSTs = null;

    /// <summary>Gives the copies the textures of the renderer's normal materials.</summary>
    public void ResetINSTs(Material?[]? vMaterials)
    {
        for (var i = 0; i < m_vINSTs?.Length; i++)
            SetMainTexture(m_vINSTs[i], GetMainTexture(vMaterials.At(i)));
    }

    /// <summary>Writes the values and the current time into the materials.</summary>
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
