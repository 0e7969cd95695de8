namespace Orvane.Game;

/// <summary>Swaps the materials of the view on its object for a preset, and back.</summary>
public class KQ_MaterialCtrl : KQ_SimpleComp
{
    /// <summary>The looks, by set id.</summary>
    public KQ_MaterialSet?[]? m_vPresets;

    private Material?[]? m_vMaterials;
    private Renderer? m_vRenderer;

    public int a_iHitFX => 0;
    public int a_iDieFX => 1;

    /// <summary>What the view shows now becomes the look that <see cref="Restore"/> returns to.</summary>
    public virtual void Backup() => ResetRenderer(Owner.Get<Renderer>());

    public virtual void ResetRenderer(Renderer? vRenderer)
    {
        m_vRenderer = vRenderer;
        if (vRenderer.Exists())
        {
            m_vMaterials = vRenderer.Materials;
            ResetPRESETs();
        }
    }

    public virtual void ResetMaterials(int iSetID)
    {
        if (
            m_vRenderer.Exists()
            && iSetID >= 0
            && iSetID < m_vPresets?.Length
            && m_vPresets[iSetID] is { a_vMaterials: { Length: > 0 } vMaterials } vPreset
        )
        {
            vPreset.ResetProperties();
            m_vRenderer.Materials = vMaterials;
        }
    }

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
