namespace Orvane.Game;

/// <summary>Part of a display that always faces the camera.</summary>
/// <param name="m_useEulerTrans">If true, the part stays upright.</param>
public readonly record struct KQ_BillboardITEM(SceneObject m_vTrans, bool m_useEulerTrans);

/// <summary>
/// Display that floats over a unit, such as a name plate. Its object is at a point in the 3D scene. The widgets below
/// it are drawn on the screen, at the place where the camera sees that point.
/// </summary>
public class KQ_BillboardCtrl : KQ_Component
{
    /// <summary>3D parts that face the camera and stay upright. Widgets don't need this.</summary>
    public SceneObject?[]? m_vTransform1;

    /// <summary>3D parts that face the camera completely. Widgets don't need this.</summary>
    public SceneObject?[]? m_vTransform2;

    /// <summary>Metres above the head of the unit.</summary>
    public float m_fDockingPOS = 1;

    /// <summary>
    /// Speed in metres per second at which the display follows the unit. With 0, it stays where it is.
    /// </summary>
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

    /// <summary>Unit over which the display floats.</summary>
    [NotContent]
    public KQ_UnitBase? a_vHostUnit
    {
        get => m_vHostUnit.OrNull();
        set => m_vHostUnit = value;
    }

    /// <summary>Moves the display towards its place over the unit. Runs in every frame.</summary>
    public virtual void UpdatePosition()
    {
        var vWay = CalcPOS(m_vHostUnit) - Owner.Position;
        if (vWay == Vector3.Zero)
            return;

        var fStep = Time.Delta * m_fFollowSpeed;
        Owner.Position += vWay * MathF.Min(1, fStep / vWay.Length());
    }

    /// <summary>Turns the 3D parts of the display to the camera. Runs in every frame.</summary>
    public virtual void UpdateDirection()
    {
        if (!m_vCamera.Exists())
            return;

        foreach (var (vPart, isUpright) in m_vTransformBundle)
        {
            vPart.LookAt(m_vCamera.Position);
            if (isUpright)
                vPart.LocalEuler = new Vector3(0, vPart.LocalEuler.Y - 180, 0);
        }
    }

    /// <summary>Makes a part face the camera. Ignores widgets, because they are flat on the screen anyway.</summary>
    public virtual void EntryTranform(SceneObject? vTrans, bool useEulerTrans)
    {
        if (vTrans.Exists() && !vTrans.FindAbove<UiRoot>().Exists())
            m_vTransformBundle.Add(new KQ_BillboardITEM(vTrans, useEulerTrans));
    }

    public void CleanupBundle() => m_vTransformBundle.Clear();

    /// <summary>Returns the place of the display over a unit. Without a unit, this is where it is now.</summary>
    public virtual Vector3 CalcPOS(KQ_UnitBase? vHost)
    {
        if (!vHost.Exists())
            return Owner.Position;

        var vHead = vHost.Owner.Position + Vector3.UnitY * vHost.a_fHeight;
        var vUpOnScreen = m_vCamera.OrNull()?.Up ?? Vector3.UnitY;
        return vHead + vUpOnScreen * m_fDockingPOS;
    }

    public virtual void ResetPosition(KQ_UnitBase? vHost) => Owner.Position = CalcPOS(vHost);

    /// <summary>Makes the 3D parts of the template face the camera.</summary>
    protected void InitPartsOfTemplate()
    {
        CleanupBundle();
        foreach (var vPart in m_vTransform1 ?? [])
            EntryTranform(vPart, useEulerTrans: true);

        foreach (var vPart in m_vTransform2 ?? [])
            EntryTranform(vPart, useEulerTrans: false);
    }

    /// <summary>Shows the text of a text key. If there is no such key, shows the string itself.</summary>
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
