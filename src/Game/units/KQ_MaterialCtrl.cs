namespace Orvane.Game;

/// <summary>Replaces the materials of a renderer for a moment, for example with a flash after a hit.</summary>
public class KQ_MaterialCtrl : KQ_SimpleComp
{
    /// <summary>Sets of materials. The index is the ID of the set: [0] hit, [1] death.</summary>
    public KQ_MaterialSet?[]? m_vPresets;

    /// <summary>Normal materials of the renderer.</summary>
    private Material?[]? m_vMaterials;

    private Renderer? m_vRenderer;

    public int a_iHitFX => 0;
    public int a_iDieFX => 1;

    /// <summary>Stores the current materials, which <see cref="Restore"/> brings back.</summary>
    public virtual void Backup() => ResetRenderer(Owner.Get<Renderer>());

    /// <summary>Selects the renderer whose materials are replaced, and stores its current ones.</summary>
    public virtual void ResetRenderer(Renderer? vRenderer)
    {
        m_vRenderer = vRenderer;
        if (!vRenderer.Exists())
            return;

        m_vMaterials = vRenderer.Materials;
        ResetPRESETs();
    }

    /// <summary>Shows a set of materials. Does nothing if there is no such set, or if it is empty.</summary>
    public virtual void ResetMaterials(int iSetID)
    {
        if (!m_vRenderer.Exists() || m_vPresets?.ElementAtOrDefault(iSetID) is not { } vPreset)
            return;

        if (vPreset.a_vMaterials is not { Length: > 0 } vMaterials)
            return;

        vPreset.ResetProperties();
        m_vRenderer.Materials = vMaterials;
    }

    /// <summary>Shows the normal materials again.</summary>
    public virtual void Restore()
    {
        if (m_vMaterials != null)
            m_vRenderer.OrNull()?.Materials = m_vMaterials;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        InitPRESETs();
        Backup();
    }

    protected override void OnDestroyed()
    {
        ReleasePRESETs();
        base.OnDestroyed();
    }

    private void InitPRESETs() => Array.ForEach(m_vPresets ?? [], static vPreset => vPreset?.InitINSTs());

    private void ReleasePRESETs() => Array.ForEach(m_vPresets ?? [], static vPreset => vPreset?.Release());

    private void ResetPRESETs() => Array.ForEach(m_vPresets ?? [], vPreset => vPreset?.ResetINSTs(m_vMaterials));
}
