namespace Orvane.Game;

/// <summary>
/// The kinds of numbers that a blow shows. In a defend request, those of the elements follow after these.
/// </summary>
public enum KQ_DamageType
{
    miss,
    normal,
    critical,
    reflect,
    blood,
    basic_count,
    pierce = basic_count,
    count,
}

/// <summary>
/// The numbers of one blow, which appear one after another. It is used again: give it back with <c>Owner.Recycle</c>.
/// </summary>
public class KQ_DamageCtrl : KQ_BillboardCtrl
{
    private const float TallestUnderNumbers = 2.2f;

    /// <summary>Of a number at its natural size, and of a word in its place.</summary>
    private const float NumberHeight = 58,
        LeastWidth = 60;

    /// <summary>Run when every number has played.</summary>
    public Callback?[]? m_vFinishDelegates;

    /// <summary>By <see cref="KQ_ElementType"/>.</summary>
    public KQ_NumberCtrl?[]? m_vElements;

    /// <summary>By <see cref="KQ_DamageType"/>.</summary>
    public KQ_NumberCtrl?[]? m_vDAMAGEs;

    /// <summary>Played on the unit with the number of the same index.</summary>
    public SceneObject?[]? m_vElementFXs,
        m_vDamageFXs;

    /// <summary>Holds the numbers, and is moved to where <see cref="NumberBoard"/> has room for them.</summary>
    public SceneObject? m_vLane;

    /// <summary>
    /// How far it stands to the right of its unit as the camera sees it, in multiples of the unit's radius.
    /// </summary>
    public float m_fAside;

    public virtual void ResetDamage(KQ_DamageType eType, int iDamage) =>
        ResetNumberCtrl(m_vDAMAGEs.At((int)eType), iDamage);

    public virtual void ResetElementDamage(KQ_ElementType eType, int iDamage) =>
        ResetNumberCtrl(m_vElements.At((int)eType), iDamage);

    public virtual void ResetNumberCtrl(KQ_NumberCtrl? vCtrl, int iDamage)
    {
        if (!vCtrl.Exists())
            return;

        (vCtrl.a_bEnabled, vCtrl.a_bFinished) = (iDamage != 0, iDamage == 0);
        vCtrl.Reset(iDamage);
    }

    /// <summary>Starts at the first number that there is; without any it is finished at once.</summary>
    public virtual void Exec()
    {
        if (GetNext().OrNull() is not { } vFirst)
        {
            OnFinishAll();
            return;
        }

        NumberBoard.a_inst.Add(this, LineUp(vFirst));
        CleanupBundle();
        Begin(m_vElements, m_vElementFXs);
        Begin(m_vDAMAGEs, m_vDamageFXs);
        InvokeCtrl(vFirst);
    }

    /// <summary>
    /// Over a giant's head they would lie under the bars at the top of the screen, so they stand beside his chest.
    /// </summary>
    public override Vector3 CalcPOS(KQ_UnitBase? vHost)
    {
        var vOverhead = base.CalcPOS(vHost);
        if (!vHost.Exists() || a_vCamera.OrNull() is not { } vCamera)
            return vOverhead;

        var (fHeight, fRadius) = (vHost.a_fHeight, vHost.a_fRadius);
        var fGiant = Math.Clamp(fHeight - TallestUnderNumbers, 0, 1);
        return vOverhead
            + vCamera.Right * (m_fAside * fRadius + fGiant * (fRadius * 1.2f + fHeight * 0.1f))
            - Vector3.UnitY * (fGiant * fHeight * 0.4f);
    }

    public virtual void AddNumberCtrl(KQ_NumberCtrl? vCtrl) => EntryTranform(vCtrl.OrNull()?.Owner, false);

    public virtual void InvokeNext() => InvokeCtrl(GetNext());

    public virtual void InvokeCtrl(KQ_NumberCtrl? vCtrl)
    {
        if (vCtrl.OrNull() is not { a_bEnabled: true, a_bFinished: false } vNumber)
            return;

        vNumber.Owner.SetActive(true);
        if (vNumber.a_vTweenGroup.OrNull() is { } vTweens)
            vTweens.Play(true);
        else
            OnFinishTween(vNumber);
    }

    public virtual void OnFinishTween(KQ_NumberCtrl? vCtrl)
    {
        vCtrl.OrNull()?.a_bFinished = true;
        if (!GetNext().Exists())
            OnFinishAll();
    }

    public virtual void OnFinishAll() => ExecDelegates(m_vFinishDelegates);

    public virtual KQ_NumberCtrl? GetNext() => GetNext(m_vDAMAGEs).OrNull() ?? GetNext(m_vElements);

    public virtual KQ_NumberCtrl? GetNext(KQ_NumberCtrl?[]? vCtrls) =>
        Array.Find(vCtrls ?? [], static vCtrl => vCtrl.OrNull() is { a_bEnabled: true, a_bFinished: false });

    public virtual void UpdateNumbers()
    {
        UpdateNumbers(m_vElements);
        UpdateNumbers(m_vDAMAGEs);
    }

    public virtual void UpdateNumbers(KQ_NumberCtrl?[]? vCtrls)
    {
        foreach (var vCtrl in vCtrls ?? [])
        {
            if (vCtrl.Exists() && vCtrl.a_bEnabled)
                vCtrl.UpdateColor();
        }
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        NumberBoard.a_inst.Remove(this);
        a_vHostUnit = null;
        foreach (var vCtrl in m_vElements ?? [])
            ResetNumberCtrl(vCtrl, 0);

        foreach (var vCtrl in m_vDAMAGEs ?? [])
            ResetNumberCtrl(vCtrl, 0);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        UpdateNumbers();
        NumberBoard.a_inst.Arrange();
    }

    /// <summary>
    /// The first number stands in the middle, and what else the blow did in a column at its side. Answers the room that
    /// all of it takes.
    /// </summary>
    private Vector2 LineUp(KQ_NumberCtrl vFirst)
    {
        var vRoom = SizeOf(vFirst);
        var vSides = Vector2.Zero;
        Measure(m_vDAMAGEs, vFirst, ref vSides);
        Measure(m_vElements, vFirst, ref vSides);
        var vCorner = new Vector2(vRoom.X, vSides.Y) / 2;
        LineUp(m_vDAMAGEs, vFirst, ref vCorner);
        LineUp(m_vElements, vFirst, ref vCorner);
        vFirst.Owner.Parent.OrNull()?.LocalPosition = Vector3.Zero;
        return new Vector2(vRoom.X + vSides.X * 2, MathF.Max(vRoom.Y, vSides.Y));
    }

    private static void Measure(KQ_NumberCtrl?[]? vCtrls, KQ_NumberCtrl vFirst, ref Vector2 vSides)
    {
        foreach (var vCtrl in vCtrls ?? [])
        {
            if (vCtrl.OrNull() is { a_bEnabled: true } vSide && vSide != vFirst && SizeOf(vSide) is var vSize)
                vSides = new Vector2(MathF.Max(vSides.X, vSize.X), vSides.Y + vSize.Y);
        }
    }

    /// <param name="vCorner">The upper left one of the place that is left.</param>
    private static void LineUp(KQ_NumberCtrl?[]? vCtrls, KQ_NumberCtrl vFirst, ref Vector2 vCorner)
    {
        foreach (var vCtrl in vCtrls ?? [])
        {
            if (vCtrl.OrNull() is not { a_bEnabled: true } vSide || vSide == vFirst)
                continue;

            var vSize = SizeOf(vSide);
            vSide
                .Owner.Parent.OrNull()
                ?.LocalPosition = new Vector3(vCorner.X + vSize.X / 2, vCorner.Y - vSize.Y / 2, 0);
            vCorner.Y -= vSize.Y;
        }
    }

    private static Vector2 SizeOf(KQ_NumberCtrl vCtrl)
    {
        var vScale = vCtrl.Owner.Parent.OrNull()?.LocalScale ?? Vector3.One;
        return new Vector2(MathF.Max(vCtrl.a_fWidth, LeastWidth) * vScale.X, NumberHeight * vScale.Y);
    }

    private void Begin(KQ_NumberCtrl?[]? vCtrls, SceneObject?[]? vFXs)
    {
        for (var i = 0; i < vCtrls?.Length; i++)
        {
            if (vCtrls[i].OrNull() is { a_bEnabled: true } vCtrl)
            {
                AddNumberCtrl(vCtrl);
                a_vHostUnit.OrNull()?.InvokeFX(vFXs.At(i));
            }
        }
    }
}
