namespace Orvane.Game;

/// <summary>The kinds of numbers that a blow shows. In a defend request, those of the elements follow after these.</summary>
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

/// <summary>The numbers of one blow, which appear one after another. It is used again: give it back with <c>Owner.Recycle</c>.</summary>
public class KQ_DamageCtrl : KQ_BillboardCtrl
{
    /// <summary>Run when every number has played.</summary>
    public Callback?[]? m_vFinishDelegates;

    /// <summary>By <see cref="KQ_ElementType"/>.</summary>
    public KQ_NumberCtrl?[]? m_vElements;

    /// <summary>By <see cref="KQ_DamageType"/>.</summary>
    public KQ_NumberCtrl?[]? m_vDAMAGEs;

    /// <summary>Played on the unit with the number of the same index.</summary>
    public SceneObject?[]? m_vElementFXs, m_vDamageFXs;

    /// <summary>Holds the numbers, and is moved to the next of the lanes when blows follow quickly.</summary>
    public SceneObject? m_vLane;

    /// <summary>Offsets on the screen.</summary>
    public Vector3[] m_vLanes = [];

    public virtual void ResetDamage(KQ_DamageType eType, int iDamage) => ResetNumberCtrl(m_vDAMAGEs.At((int)eType), iDamage);

    public virtual void ResetElementDamage(KQ_ElementType eType, int iDamage) => ResetNumberCtrl(m_vElements.At((int)eType), iDamage);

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
        if (GetNext().OrNone() is not { } vFirst)
        {
            OnFinishAll();
            return;
        }

        if (m_vLanes.Length > 0 && a_vHostUnit.OrNone() is { } vUnit)
            m_vLane.OrNone()?.LocalPosition = m_vLanes[vUnit.TakeNumberLane() % m_vLanes.Length];

        CleanupBundle();
        Begin(m_vElements, m_vElementFXs);
        Begin(m_vDAMAGEs, m_vDamageFXs);
        InvokeCtrl(vFirst);
    }

    public virtual void AddNumberCtrl(KQ_NumberCtrl? vCtrl) => EntryTranform(vCtrl.OrNone()?.Owner, false);

    public virtual void InvokeNext() => InvokeCtrl(GetNext());

    public virtual void InvokeCtrl(KQ_NumberCtrl? vCtrl)
    {
        if (vCtrl.OrNone() is not { a_bEnabled: true, a_bFinished: false } vNumber)
            return;

        vNumber.Owner.SetActive(true);
        if (vNumber.a_vTweenGroup.OrNone() is { } vTweens)
            vTweens.Play(true);
        else
            OnFinishTween(vNumber);
    }

    public virtual void OnFinishTween(KQ_NumberCtrl? vCtrl)
    {
        vCtrl.OrNone()?.a_bFinished = true;
        if (!GetNext().Exists())
            OnFinishAll();
    }

    public virtual void OnFinishAll() => ExecDelegates(m_vFinishDelegates);

    public virtual KQ_NumberCtrl? GetNext() => GetNext(m_vDAMAGEs).OrNone() ?? GetNext(m_vElements);

    public virtual KQ_NumberCtrl? GetNext(KQ_NumberCtrl?[]? vCtrls) =>
        Array.Find(vCtrls ?? [], static vCtrl => vCtrl.OrNone() is { a_bEnabled: true, a_bFinished: false });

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
    }

    private void Begin(KQ_NumberCtrl?[]? vCtrls, SceneObject?[]? vFXs)
    {
        for (var i = 0; i < vCtrls?.Length; i++)
        {
            if (vCtrls[i].OrNone() is { a_bEnabled: true } vCtrl)
            {
                AddNumberCtrl(vCtrl);
                a_vHostUnit.OrNone()?.InvokeFX(vFXs.At(i));
            }
        }
    }
}
