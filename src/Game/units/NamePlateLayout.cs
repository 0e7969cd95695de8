using System.Runtime.InteropServices;

namespace Orvane.Game;

/// <summary>
/// Arranges the name plates of all units on the screen, so that names don't overlap. The lowest plates stay where they
/// are, and those of heroes behind them move up.
/// </summary>
internal sealed class NamePlateLayout
{
    private readonly List<KQ_DynamicGaugeCtrl> m_vPlates = new(64);
    private readonly List<FloatingPlace> m_vTakenPlaces = new(64);
    private long m_lArrangedFrame = -1;

    public static NamePlateLayout a_inst => Client.State<NamePlateLayout>();

    /// <summary>Places of the heroes' name plates.</summary>
    public List<FloatingPlace> a_vTaken => m_vTakenPlaces;

    /// <summary>Place of the player's own hero on the screen. Plates of allies are almost transparent there.</summary>
    public Rect a_vPlaceOfHero { get; private set; }

    public void Add(KQ_DynamicGaugeCtrl vPlate) => m_vPlates.Add(vPlate);

    public void Remove(KQ_DynamicGaugeCtrl vPlate) => m_vPlates.Remove(vPlate);

    /// <summary>
    /// Arranges all plates. Every plate calls this in each frame, but only the first call has an effect.
    /// </summary>
    public void Arrange()
    {
        if (m_lArrangedFrame == Time.Frame || Camera.Main.OrNull() is not { } vCamera)
            return;

        m_lArrangedFrame = Time.Frame;
        m_vTakenPlaces.Clear();

        // MoveToFreePlace fades the plates of allies that cover this place.
        var vHero = (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull();
        a_vPlaceOfHero = GetPlaceOfHero(vHero, vCamera);

        var vPlates = CollectionsMarshal.AsSpan(m_vPlates);
        foreach (var vPlate in vPlates)
            vPlate.UpdateScreenPoint(vCamera);

        SortByHeight(vPlates);
        foreach (var vPlate in vPlates)
            vPlate.MoveToFreePlace(m_vTakenPlaces);
    }

    /// <summary>Sorts the lowest plates first, because they keep their places and the others move up.</summary>
    private static void SortByHeight(Span<KQ_DynamicGaugeCtrl> vPlates)
    {
        // PERF: the order hardly changes between two frames, so an insertion sort is quicker than a general sort.
        for (var i = 1; i < vPlates.Length; i++)
        {
            for (var j = i; j > 0 && vPlates[j].a_vScreenPoint.Y < vPlates[j - 1].a_vScreenPoint.Y; j--)
            {
                var vHigher = vPlates[j - 1];
                vPlates[j - 1] = vPlates[j];
                vPlates[j] = vHigher;
            }
        }
    }

    /// <summary>Returns the area that a hero covers on the screen. It is empty without a hero.</summary>
    private static Rect GetPlaceOfHero(KQ_CharacterCtrl? vHero, Camera vCamera)
    {
        if (!vHero.Exists())
            return default;

        var vFeet = vHero.Owner.Position;
        var vHead = vFeet + Vector3.UnitY * vHero.a_fHeight;
        var vBottom = FloatingPlace.GetScreenPoint(vCamera, vFeet);
        var vTop = FloatingPlace.GetScreenPoint(vCamera, vHead);
        var fHeight = vTop.Y - vBottom.Y;
        return Rect.Around((vBottom + vTop) / 2, new Vector2(fHeight / 2, fHeight));
    }
}
