namespace Orvane.Game;

/// <summary>
/// Damage numbers of one hit. Offline, they go to a display over the unit. In a room, they go into two lists, which are
/// sent with the hit and shown when the service confirms it.
/// </summary>
/// <param name="Display">Display over the unit. Null in a room.</param>
/// <param name="Kinds">
/// What each number stands for: a <see cref="KQ_DamageType"/>, or <see cref="FirstElement"/> plus an element. Null
/// offline.
/// </param>
/// <param name="Values">Numbers in the order of <paramref name="Kinds"/>. Null offline.</param>
internal readonly record struct HitNumbers(KQ_DamageCtrl? Display, List<int>? Kinds, List<int>? Values)
{
    /// <summary>Kind of the first element. The numbers before it are those of <see cref="KQ_DamageType"/>.</summary>
    private const int FirstElement = (int)KQ_DamageType.count;

    /// <summary>Prepares the numbers of a hit. Returns false if they cannot be shown.</summary>
    public static bool TryCreate(KQ_UnitBase vUnit, KQ_UnitBase vAttacker, out HitNumbers vNumbers)
    {
        if (KQ_UIBase.a_bCanUseNET)
        {
            vNumbers = new(Display: null, Kinds: [], Values: []);
            return true;
        }

        vNumbers = new(vUnit.CreateDamageDisplay(vAttacker), Kinds: null, Values: null);
        return vNumbers.Display.Exists();
    }

    /// <summary>Shows the numbers of a hit that the service has confirmed.</summary>
    public static void ShowConfirmed(KQ_UnitBase vUnit, KQ_UnitBase? vAttacker, List<int>? vKinds, List<int>? vValues)
    {
        var iCount = Math.Min(vKinds?.Count ?? 0, vValues?.Count ?? 0);
        if (iCount == 0)
            return;

        var vNumbers = new HitNumbers(vUnit.CreateDamageDisplay(vAttacker), Kinds: null, Values: null);
        for (var i = 0; i < iCount; i++)
            vNumbers.AddNumber(vKinds![i], vValues![i]);

        vNumbers.Show();
    }

    /// <summary>Adds a number, and returns it.</summary>
    public int Add(KQ_DamageType eKind, int iValue) => AddNumber((int)eKind, iValue);

    /// <summary>Adds the damage of an element, and returns it.</summary>
    public int Add(KQ_ElementType eElement, int iValue) => AddNumber(FirstElement + (int)eElement, iValue);

    /// <summary>Shows the numbers over the unit. Does nothing in a room.</summary>
    public void Show() => Display.OrNull()?.Exec();

    /// <summary>Adds a number to the lists or to the display, and returns it.</summary>
    private int AddNumber(int iKind, int iValue)
    {
        Kinds?.Add(iKind);
        Values?.Add(iValue);
        var iElement = iKind - FirstElement;
        if (iKind is >= 0 and < FirstElement)
            Display.OrNull()?.ResetDamage((KQ_DamageType)iKind, iValue);
        else if (iElement is >= 0 and < (int)KQ_ElementType.Count)
            Display.OrNull()?.ResetElementDamage((KQ_ElementType)iElement, iValue);

        return iValue;
    }
}
