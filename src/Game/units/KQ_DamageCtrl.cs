namespace Orvane.Game;

/// <summary>
/// Kinds of damage numbers. In messages to the room, the numbers after <c>count</c> stand for the elements.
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
/// Damage numbers of one hit. The first number is large, the others are in a column beside it. The display is used
/// again for other hits, so give it back with <c>Owner.Recycle</c> instead of destroying it.
/// </summary>
public class KQ_DamageCtrl : KQ_BillboardCtrl
{
    /// <summary>Height in metres up to which the numbers are over the head of a unit.</summary>
    private const float TallestUnderNumbers = 2.2f;

    /// <summary>Height of a number at its normal size.</summary>
    private const float NumberHeight = 58;

    /// <summary>
    /// Least width of a number. Words such as "Miss" are shown instead of a number, and have no width of their own.
    /// </summary>
    private const float LeastNumberWidth = 60;

    /// <summary>Run when all numbers have been shown.</summary>
    public Callback?[]? m_vFinishDelegates;

    /// <summary>Numbers of the elements. The index is a value of <see cref="KQ_ElementType"/>.</summary>
    public KQ_NumberCtrl?[]? m_vElements;

    /// <summary>Numbers of the other kinds. The index is a value of <see cref="KQ_DamageType"/>.</summary>
    public KQ_NumberCtrl?[]? m_vDAMAGEs;

    /// <summary>Effects that are played on the unit, with the same index as the number.</summary>
    public SceneObject?[]? m_vElementFXs;

    /// <summary>Effects that are played on the unit, with the same index as the number.</summary>
    public SceneObject?[]? m_vDamageFXs;

    /// <summary>
    /// Parent of the numbers. <see cref="DamageNumberLayout"/> moves it so that numbers don't overlap.
    /// </summary>
    public SceneObject? m_vLane;

    /// <summary>How far the numbers are to the right of the unit, as a multiple of the unit's radius.</summary>
    public float m_fAside;

    public virtual void ResetDamage(KQ_DamageType eType, int iDamage) =>
        ResetNumberCtrl(m_vDAMAGEs.At((int)eType), iDamage);

    public virtual void ResetElementDamage(KQ_ElementType eType, int iDamage) =>
        ResetNumberCtrl(m_vElements.At((int)eType), iDamage);

    /// <summary>Fills a number. It is only shown if it isn't 0.</summary>
    public virtual void ResetNumberCtrl(KQ_NumberCtrl? vCtrl, int iDamage)
    {
        if (!vCtrl.Exists())
            return;

        vCtrl.a_bEnabled = iDamage != 0;
        vCtrl.a_bFinished = iDamage == 0;
        vCtrl.Reset(iDamage);
    }

    /// <summary>Shows the numbers. If there are none, the display is finished immediately.</summary>
    public virtual void Exec()
    {
        if (GetNext().OrNull() is not { } vFirst)
        {
            OnFinishAll();
            return;
        }

        var vSize = ArrangeNumbers(vFirst);
        DamageNumberLayout.a_inst.Add(this, vSize);

        // The display is used again for each hit, so forget what was shown for the last one.
        CleanupBundle();
        PlayEffects(m_vElements, m_vElementFXs);
        PlayEffects(m_vDAMAGEs, m_vDamageFXs);

        // Each number shows the next one when its own animation ends.
        InvokeCtrl(vFirst);
    }

    /// <summary>
    /// Returns the place of the numbers: over the head, or beside it if the layout says so. For a giant, it is beside
    /// the chest.
    /// </summary>
    public override Vector3 CalcPOS(KQ_UnitBase? vHost)
    {
        var vOverHead = base.CalcPOS(vHost);
        if (!vHost.Exists() || a_vCamera.OrNull() is not { } vCamera)
            return vOverHead;

        // m_fAside comes from the layout. Its unit is the radius of the body.
        var (fToRight, fDown) = GetOffsetForGiant(vHost.a_fHeight, vHost.a_fRadius);
        fToRight += m_fAside * vHost.a_fRadius;
        return vOverHead + vCamera.Right * fToRight - Vector3.UnitY * fDown;
    }

    /// <summary>
    /// Returns the way in metres from a giant's head to beside its chest. Over the head, there would be no room under
    /// the gauges at the top of the screen. For units of normal height, the way is 0.
    /// </summary>
    private static (float ToRight, float Down) GetOffsetForGiant(float fHeight, float fRadius)
    {
        // Estimates of a giant's body.
        var fWayOutOfBody = fRadius * 1.2f + fHeight * 0.1f;
        var fFromHeadToChest = fHeight * 0.4f;

        // Units that are almost giants have a part of the way, so that units of similar height look similar.
        var fShare = Math.Clamp(fHeight - TallestUnderNumbers, 0, 1);
        return (fShare * fWayOutOfBody, fShare * fFromHeadToChest);
    }

    public virtual void AddNumberCtrl(KQ_NumberCtrl? vCtrl) =>
        EntryTranform(vCtrl.OrNull()?.Owner, useEulerTrans: false);

    public virtual void InvokeNext() => InvokeCtrl(GetNext());

    /// <summary>
    /// Shows a number with its animation. Called for the first number, and then by each number for the next.
    /// </summary>
    public virtual void InvokeCtrl(KQ_NumberCtrl? vCtrl)
    {
        if (vCtrl.OrNull() is not { a_bEnabled: true, a_bFinished: false } vNumber)
            return;

        vNumber.Owner.SetActive(true);
        if (vNumber.a_vTweenGroup.OrNull() is { } vTweens)
            vTweens.Play(forward: true);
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

    /// <summary>Returns the next number that has not been shown completely, or null.</summary>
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

    /// <summary>Clears the display for its next use.</summary>
    protected override void OnHidden()
    {
        base.OnHidden();
        DamageNumberLayout.a_inst.Remove(this);
        a_vHostUnit = null;
        foreach (var vCtrl in m_vElements ?? [])
            ResetNumberCtrl(vCtrl, iDamage: 0);

        foreach (var vCtrl in m_vDAMAGEs ?? [])
            ResetNumberCtrl(vCtrl, iDamage: 0);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        UpdateNumbers();
        DamageNumberLayout.a_inst.Arrange();
    }

    private static Vector2 GetSize(KQ_NumberCtrl vCtrl)
    {
        var vScale = vCtrl.Owner.Parent.OrNull()?.LocalScale ?? Vector3.One;
        return new Vector2(MathF.Max(vCtrl.a_fWidth, LeastNumberWidth) * vScale.X, NumberHeight * vScale.Y);
    }

    /// <summary>Adds the sizes of all numbers except the first one to the size of the column.</summary>
    private static void MeasureColumn(KQ_NumberCtrl?[]? vCtrls, KQ_NumberCtrl vFirst, ref Vector2 vColumnSize)
    {
        foreach (var vCtrl in vCtrls ?? [])
        {
            if (vCtrl.OrNull() is not { a_bEnabled: true } vNumber || vNumber == vFirst)
                continue;

            var vSize = GetSize(vNumber);
            vColumnSize.X = MathF.Max(vColumnSize.X, vSize.X);
            vColumnSize.Y += vSize.Y;
        }
    }

    /// <summary>Puts all numbers except the first one below each other.</summary>
    /// <param name="vTopLeft">Upper left corner of the free part of the column.</param>
    private static void ArrangeColumn(KQ_NumberCtrl?[]? vCtrls, KQ_NumberCtrl vFirst, ref Vector2 vTopLeft)
    {
        foreach (var vCtrl in vCtrls ?? [])
        {
            if (vCtrl.OrNull() is not { a_bEnabled: true } vNumber || vNumber == vFirst)
                continue;

            var vSize = GetSize(vNumber);
            var vMiddle = new Vector3(vTopLeft.X + vSize.X / 2, vTopLeft.Y - vSize.Y / 2, 0);

            // The parent of each number determines its place and size.
            vNumber.Owner.Parent.OrNull()?.LocalPosition = vMiddle;
            vTopLeft.Y -= vSize.Y;
        }
    }

    /// <summary>
    /// Puts the first number in the middle and the others in a column beside it. Returns the size of all.
    /// </summary>
    private Vector2 ArrangeNumbers(KQ_NumberCtrl vFirst)
    {
        var vFirstSize = GetSize(vFirst);
        var vColumnSize = Vector2.Zero;
        MeasureColumn(m_vDAMAGEs, vFirst, ref vColumnSize);
        MeasureColumn(m_vElements, vFirst, ref vColumnSize);

        // The middle of the first number is at (0, 0). The middle of the column is at the same height.
        var fRightOfFirst = vFirstSize.X / 2;
        var fTopOfColumn = vColumnSize.Y / 2;
        var vTopLeft = new Vector2(fRightOfFirst, fTopOfColumn);
        ArrangeColumn(m_vDAMAGEs, vFirst, ref vTopLeft);
        ArrangeColumn(m_vElements, vFirst, ref vTopLeft);
        vFirst.Owner.Parent.OrNull()?.LocalPosition = Vector3.Zero;

        // The first number stays in the middle, so the same width is needed on its other side.
        return new Vector2(vFirstSize.X + vColumnSize.X * 2, MathF.Max(vFirstSize.Y, vColumnSize.Y));
    }

    /// <summary>Plays the effects of the visible numbers on the unit.</summary>
    private void PlayEffects(KQ_NumberCtrl?[]? vCtrls, SceneObject?[]? vFXs)
    {
        for (var i = 0; i < vCtrls?.Length; i++)
        {
            if (vCtrls[i].OrNull() is not { a_bEnabled: true } vCtrl)
                continue;

            AddNumberCtrl(vCtrl);
            a_vHostUnit.OrNull()?.InvokeFX(vFXs.At(i));
        }
    }
}
