namespace Orvane.Game;

/// <summary>Another look for a view, such as the flash of a hit.</summary>
[PlainRecord]
public partial class KQ_MaterialSet
{
    /// <summary>The materials that replace the view's own.</summary>
    public Material?[]? m_vMaterials;
}

/// <summary>Swaps the materials of the view on its object for a preset, and back.</summary>
public partial class KQ_MaterialCtrl : KQ_SimpleComp
{
    /// <summary>The looks, by set id.</summary>
    public KQ_MaterialSet?[]? m_vPresets;

    private Material?[]? m_vMaterials;
    private View? m_vRenderer;

    /// <summary>What the view shows now becomes the look that <see cref="Restore"/> returns to.</summary>
    public virtual void Backup()
    {
        m_vRenderer = Owner.Get<View>();
        m_vMaterials = m_vRenderer.OrNone()?.Materials ?? m_vMaterials;
    }

    public virtual void ResetMaterials(int iSetID)
    {
        if (m_vPresets?.ElementAtOrDefault(iSetID)?.m_vMaterials is { Length: > 0 } vPreset)
            m_vRenderer.OrNone()?.Materials = vPreset;
    }

    public virtual void Restore()
    {
        if (m_vMaterials != null)
            m_vRenderer.OrNone()?.Materials = m_vMaterials;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Backup();
    }
}
