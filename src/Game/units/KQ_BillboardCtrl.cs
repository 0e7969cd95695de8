namespace Orvane.Game;

/// <summary>A part that is turned to the camera, and whether it stays upright.</summary>
public readonly record struct KQ_BillboardITEM(SceneObject m_vTrans, bool m_useEulerTrans);

/// <summary>
/// A display that floats over a unit. Its object is a point in the world; its widgets hang on a pinned root below it.
/// </summary>
public class KQ_BillboardCtrl : KQ_Component
{
    /// <summary>Parts in 3D that face the camera: upright ones, and the others. Widgets need neither.</summary>
    public SceneObject?[]? m_vTransform1,
        m_vTransform2;

    /// <summary>Metres above the head, as the camera sees it.</summary>
    public float m_fDockingPOS = 1;

    /// <summary>Metres a second; at 0 it stays where it was put.</summary>
    public float m_fFollowSpeed;

    private readonly List<KQ_BillboardITEM> m_vTransformBundle = [];
    private SceneObject? m_vCamera;
    private KQ_UnitBase? m_vHostUnit;

    [NotContent]
    public SceneObject? a_vCamera
    {
        get => m_vCamera.OrNull();
        set => m_vCamera = value;
    }

    [NotContent]
    public KQ_UnitBase? a_vHostUnit
    {
        get => m_vHostUnit.OrNull();
        set => m_vHostUnit = value;
    }

    public virtual void UpdatePosition()
    {
        var vWay = CalcPOS(m_vHostUnit) - Owner.Position;
        if (vWay != Vector3.Zero)
            Owner.Position += vWay * MathF.Min(1, Time.Delta * m_fFollowSpeed / vWay.Length());
    }

    public virtual void UpdateDirection()
    {
        if (!m_vCamera.Exists())
            return;

        foreach (var (vPart, bUpright) in m_vTransformBundle)
        {
            vPart.LookAt(m_vCamera.Position);
            if (bUpright)
                vPart.LocalEuler = new Vector3(0, vPart.LocalEuler.Y - 180, 0);
        }
    }

    /// <summary>Widgets are left out: they are drawn flat, and turning them would only skew them.</summary>
    public virtual void EntryTranform(SceneObject? vTrans, bool useEulerTrans)
    {
        if (vTrans.Exists() && !vTrans.FindAbove<UiRoot>().Exists())
            m_vTransformBundle.Add(new KQ_BillboardITEM(vTrans, useEulerTrans));
    }

    public void CleanupBundle() => m_vTransformBundle.Clear();

    public virtual Vector3 CalcPOS(KQ_UnitBase? vHost) =>
        vHost.Exists()
            ? vHost.Owner.Position
                + Vector3.UnitY * vHost.a_fHeight
                + (m_vCamera.OrNull()?.Up ?? Vector3.UnitY) * m_fDockingPOS
            : Owner.Position;

    public virtual void ResetPosition(KQ_UnitBase? vHost) => Owner.Position = CalcPOS(vHost);

    protected void EntryTemplateParts()
    {
        CleanupBundle();
        foreach (var vPart in m_vTransform1 ?? [])
            EntryTranform(vPart, true);

        foreach (var vPart in m_vTransform2 ?? [])
            EntryTranform(vPart, false);
    }

    /// <summary>A key follows the language; any other text is shown as it is.</summary>
    protected void ShowKeyOrText(Label? vLabel, string strText)
    {
        if (Localization.Has(strText))
            ResetFormatKEY(vLabel, strText);
        else
            vLabel.OrNull()?.Text = strText;
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        UpdatePosition();
        UpdateDirection();
    }
}
