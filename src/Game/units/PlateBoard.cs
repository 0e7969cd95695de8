using System.Runtime.InteropServices;

namespace Orvane.Game;

/// <summary>
/// Keeps the plates over the players readable: who stands lower on the screen keeps his where it is, and those behind
/// him go up.
/// </summary>
internal sealed class PlateBoard
{
    private readonly List<KQ_DynamicGaugeCtrl> m_vPlates = new(64);
    private readonly List<FloatingPlace> m_vTaken = new(64);
    private long m_lArranged = -1;

    public static PlateBoard a_inst => Client.State<PlateBoard>();

    /// <summary>The places of the players' plates.</summary>
    public List<FloatingPlace> a_vTaken => m_vTaken;

    /// <summary>The body of the player's own hero, which others' plates lie over only thinly.</summary>
    public Rect a_vHero { get; private set; }

    public void Add(KQ_DynamicGaugeCtrl vPlate) => m_vPlates.Add(vPlate);

    public void Remove(KQ_DynamicGaugeCtrl vPlate) => m_vPlates.Remove(vPlate);

    /// <summary>Once a frame, whoever asks first.</summary>
    public void Arrange()
    {
        if (m_lArranged == Time.Frame || Camera.Main.OrNull() is not { } vCamera)
            return;

        m_lArranged = Time.Frame;
        m_vTaken.Clear();
        a_vHero = BodyOf((KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull(), vCamera);
        var vPlates = CollectionsMarshal.AsSpan(m_vPlates);
        foreach (var vPlate in vPlates)
            vPlate.Aim(vCamera);

        // The order hardly changes from frame to frame.
        for (var i = 1; i < vPlates.Length; i++)
        {
            for (var j = i; j > 0 && vPlates[j].a_vPoint.Y < vPlates[j - 1].a_vPoint.Y; j--)
                (vPlates[j], vPlates[j - 1]) = (vPlates[j - 1], vPlates[j]);
        }

        foreach (var vPlate in vPlates)
            vPlate.Settle(m_vTaken);
    }

    private static Rect BodyOf(KQ_CharacterCtrl? vHero, Camera vCamera)
    {
        if (!vHero.Exists())
            return default;

        var (vFeet, vUp) = (vHero.Owner.Position, Vector3.UnitY * vHero.a_fHeight);
        var (vLow, vHigh) = (FloatingPlace.On(vCamera, vFeet), FloatingPlace.On(vCamera, vFeet + vUp));
        return Rect.Around((vLow + vHigh) / 2, new Vector2((vHigh.Y - vLow.Y) / 2, vHigh.Y - vLow.Y));
    }
}
