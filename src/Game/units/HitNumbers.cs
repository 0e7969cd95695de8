namespace Orvane.Game;

/// <summary>
/// The numbers of one hit: on a display over the unit, or in the two lists in which they travel through a room.
/// </summary>
internal readonly record struct HitNumbers(KQ_DamageCtrl? Display, List<int>? Kinds, List<int>? Values)
{
    /// <summary>In the lists the elements follow the kinds of damage.</summary>
    private const int FirstElement = (int)KQ_DamageType.count;

    /// <summary>False when there is nowhere to put them.</summary>
    public static bool Open(KQ_UnitBase vUnit, KQ_UnitBase vAttacker, out HitNumbers vNumbers)
    {
        vNumbers = KQ_UIBase.a_bCanUseNET ? new(null, [], []) : new(vUnit.ShowBlowOf(vAttacker), null, null);
        return vNumbers.Kinds != null || vNumbers.Display.Exists();
    }

    /// <summary>Shows the numbers of a room's answer.</summary>
    public static void Replay(
        KQ_UnitBase vUnit,
        KQ_UnitBase? vAttacker,
        List<int>? vKinds,
        List<int>? vValues,
        bool bReflected
    )
    {
        if (Math.Min(vKinds?.Count ?? 0, vValues?.Count ?? 0) is not (> 0 and var iCount))
            return;

        var vNumbers = new HitNumbers(vUnit.ShowBlowOf(vAttacker), null, null);
        for (var i = 0; i < iCount; i++)
        {
            // A reflection travels with the kinds of the blow that caused it.
            var bOwnLook = bReflected && vKinds![i] is (int)KQ_DamageType.normal or (int)KQ_DamageType.critical;
            vNumbers.Put(bOwnLook ? (int)KQ_DamageType.reflect : vKinds![i], vValues![i]);
        }

        vNumbers.Show();
    }

    public int Add(KQ_DamageType eKind, int iValue) => Put((int)eKind, iValue);

    public int Add(KQ_ElementType eElement, int iValue) => Put(FirstElement + (int)eElement, iValue);

    public void Show() => Display.OrNull()?.Exec();

    private int Put(int iKind, int iValue)
    {
        Kinds?.Add(iKind);
        Values?.Add(iValue);
        if (iKind is >= 0 and < FirstElement)
            Display.OrNull()?.ResetDamage((KQ_DamageType)iKind, iValue);
        else if (iKind is >= FirstElement and < FirstElement + (int)KQ_ElementType.Count)
            Display.OrNull()?.ResetElementDamage((KQ_ElementType)(iKind - FirstElement), iValue);

        return iValue;
    }
}
