namespace Orvane.Game;

/// <summary>
/// On an effect that shows the element of whoever plays it: flames of a dragon of ice are blue. What is grey or brown,
/// such as dust, stays.
/// </summary>
public sealed class ElementColours : KQ_CompBase
{
    /// <summary>How bright the deep and the light colour of an element stand for. Above, they turn white.</summary>
    private const float Deep = 0.25f,
        Light = 0.62f;

    private ParticleEmitter[]? m_vEmitters;
    private (Colour Born, Colour End)[] m_vOwn = [];

    /// <param name="vColours">The light and the deep one; none gives the effect its own back.</param>
    public void Wear(Colour[] vColours)
    {
        if (m_vEmitters == null)
        {
            m_vEmitters = [.. Owner.FindAll<ParticleEmitter>(alsoInactive: true)];
            m_vOwn = Array.ConvertAll(m_vEmitters, vEmitter => (vEmitter.Colour, vEmitter.EndColour));
        }

        for (var i = 0; i < m_vEmitters.Length; i++)
        {
            (m_vEmitters[i].Colour, m_vEmitters[i].EndColour) = (
                Dyed(m_vOwn[i].Born, vColours),
                Dyed(m_vOwn[i].End, vColours)
            );
        }
    }

    private static Colour Dyed(Colour vOwn, Colour[] vColours)
    {
        var fMost = MathF.Max(vOwn.R, MathF.Max(vOwn.G, vOwn.B));
        if (vColours is not [var vLight, var vDeep] || fMost <= 0)
            return vOwn;

        var fBright = vOwn.R * 0.3f + vOwn.G * 0.59f + vOwn.B * 0.11f;
        var vDyed =
            fBright < Light
                ? Colour.Lerp(vDeep, vLight, Math.Clamp((fBright - Deep) / (Light - Deep), 0, 1))
                : Colour.Lerp(vLight, Colour.White, (fBright - Light) / (1 - Light) * 0.7f);
        var fColourful = (fMost - MathF.Min(vOwn.R, MathF.Min(vOwn.G, vOwn.B))) / fMost;
        return Colour.Lerp(vOwn, vDyed, Math.Clamp((fColourful - 0.2f) * 6, 0, 1)) with { A = vOwn.A };
    }
}
