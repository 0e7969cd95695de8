namespace Orvane.Game;

/// <summary>
/// Gives an effect the colours of its unit's element. For example, the flames of an ice dragon are blue. Grey and brown
/// parts, such as dust, keep their colours.
/// </summary>
public sealed class ElementColours : KQ_CompBase
{
    // Brightness of the parts that get the dark and the light colour of the element. Brighter parts turn white.
    private const float DarkBrightness = 0.25f;
    private const float LightBrightness = 0.62f;

    /// <summary>Saturation up to which a part keeps its colour.</summary>
    private const float GreySaturation = 0.2f;

    /// <summary>How fast the change grows with the saturation above <see cref="GreySaturation"/>.</summary>
    private const float ChangePerSaturation = 6;

    private ParticleEmitter[]? m_vEmitters;
    private (Colour Start, Colour End)[] m_vOriginalColours = [];

    /// <summary>Sets the colours of all particles.</summary>
    /// <param name="vColours">[0] light, [1] dark. With an empty array, the effect gets its original colours
    /// back.</param>
    public void SetColours(Colour[] vColours)
    {
        if (m_vEmitters == null)
        {
            m_vEmitters = [.. Owner.FindAll<ParticleEmitter>(alsoInactive: true)];
            m_vOriginalColours = Array.ConvertAll(m_vEmitters, vEmitter => (vEmitter.Colour, vEmitter.EndColour));
        }

        for (var i = 0; i < m_vEmitters.Length; i++)
        {
            m_vEmitters[i].Colour = MixColour(m_vOriginalColours[i].Start, vColours);
            m_vEmitters[i].EndColour = MixColour(m_vOriginalColours[i].End, vColours);
        }
    }

    /// <summary>
    /// Replaces a colour by the element's colour with the same brightness. Colours that are almost grey stay.
    /// </summary>
    private static Colour MixColour(Colour vOriginal, Colour[] vColours)
    {
        if (vColours.Length != 2)
            return vOriginal;

        // The eye sees green as the brightest colour, and blue as the darkest.
        var fBrightness = vOriginal.R * 0.3f + vOriginal.G * 0.59f + vOriginal.B * 0.11f;
        var vElementColour = GetColourOfBrightness(fBrightness, vLight: vColours[0], vDark: vColours[1]);
        return Colour.Lerp(vOriginal, vElementColour, GetShareOfElement(vOriginal)) with { A = vOriginal.A };
    }

    /// <summary>
    /// Returns how much of a colour is replaced by the element's colour, from 0 to 1. Pale colours change less than
    /// strong ones, so that there is no edge between colours that stay and others.
    /// </summary>
    private static float GetShareOfElement(Colour vOriginal)
    {
        var fHighest = MathF.Max(vOriginal.R, MathF.Max(vOriginal.G, vOriginal.B));
        var fLowest = MathF.Min(vOriginal.R, MathF.Min(vOriginal.G, vOriginal.B));
        var isBlack = fHighest <= 0;
        if (isBlack)
            return 0;

        var fSaturation = (fHighest - fLowest) / fHighest;
        return Math.Clamp((fSaturation - GreySaturation) * ChangePerSaturation, 0, 1);
    }

    /// <summary>
    /// Returns a mixture of the element's colours, or of its light colour and white, that has this brightness.
    /// </summary>
    private static Colour GetColourOfBrightness(float fBrightness, Colour vLight, Colour vDark)
    {
        if (fBrightness < LightBrightness)
        {
            var fToLight = (fBrightness - DarkBrightness) / (LightBrightness - DarkBrightness);
            return Colour.Lerp(vDark, vLight, Math.Clamp(fToLight, 0, 1));
        }

        var fToWhite = (fBrightness - LightBrightness) / (1 - LightBrightness) * 0.7f;
        return Colour.Lerp(vLight, Colour.White, fToWhite);
    }
}
