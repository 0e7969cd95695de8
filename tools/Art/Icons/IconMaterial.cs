namespace Orvane.Art.Icons;

/// <summary>Four colours of a material, from the lit side to the side in the shadow.</summary>
public sealed record IconMaterial(int Light, int Bright, int Body, int Dark)
{
    public const int Ink = 0x150F1E;
    public const int White = 0xFFFFFF;

    public static readonly IconMaterial Gold = new(0xFFF6C2, 0xFFD766, 0xF3A62E, 0xB8641B);
    public static readonly IconMaterial Steel = new(0xFFFFFF, 0xDCE5F4, 0xA3B2CF, 0x66749A);
    public static readonly IconMaterial Leather = new(0xF6C48C, 0xD08B50, 0xA06034, 0x6C3C22);
    public static readonly IconMaterial Bronze = new(0xFFD9B0, 0xE89A5C, 0xB8642E, 0x7A3A1C);
    public static readonly IconMaterial Iron = new(0xC4C8D6, 0x8F96AE, 0x656C88, 0x3E435C);
    public static readonly IconMaterial Wood = new(0xC08650, 0x96592F, 0x6C3C22, 0x412216);
    public static readonly IconMaterial Ivory = new(0xFFFFFF, 0xFFF4DA, 0xE6D0A4, 0xB0946A);
    public static readonly IconMaterial Obsidian = new(0x7A7098, 0x514870, 0x362E52, 0x221A38);
    public static readonly IconMaterial Slate = new(0xB9B4E0, 0x8580B8, 0x5A548C, 0x383260);
    public static readonly IconMaterial Red = new(0xFF9A84, 0xF2504A, 0xC42638, 0x74122C);
    public static readonly IconMaterial Fire = new(0xFFE27A, 0xFFA532, 0xF2621E, 0xB82A1A);
    public static readonly IconMaterial Green = new(0xC8F8A0, 0x6FD45A, 0x2F9E48, 0x176238);
    public static readonly IconMaterial Teal = new(0xD9FFF9, 0x6FEDE0, 0x22BFC4, 0x0F7488);
    public static readonly IconMaterial Ice = new(0xFFFFFF, 0xD7F4FF, 0x8FD2FF, 0x4C8CE0);
    public static readonly IconMaterial Blue = new(0xA8DCFF, 0x54A2F8, 0x2C66D8, 0x1C3890);
    public static readonly IconMaterial Violet = new(0xEBC8FF, 0xBE7CFA, 0x8538D8, 0x4A1A96);
    public static readonly IconMaterial Rose = new(0xFFD0E0, 0xFF7CAC, 0xE03C80, 0x8E1A58);
    public static readonly IconMaterial Sunlight = new(0xFFFFFF, 0xFFFBE0, 0xFFE88A, 0xFFBE48);

    public int[] Colours => [Light, Bright, Body, Dark];

    /// <summary>Half as bright, for things behind the main object of an icon.</summary>
    public IconMaterial Shadowed => new(Half(Light), Half(Bright), Half(Body), Half(Dark));

    /// <summary>
    /// Returns a colour of the gradient from the lit side to the side in the shadow. "share" is 0 for the lightest
    /// colour, and 1 for the darkest.
    /// </summary>
    public int At(float share)
    {
        float place = Math.Clamp(share, 0, 0.999f) * 3;
        var (from, to) = (Colours[(int)place], Colours[(int)place + 1]);
        int Channel(int shift) => (int)float.Lerp(from >> shift & 255, to >> shift & 255, place % 1) << shift;
        return Channel(16) | Channel(8) | Channel(0);
    }

    private static int Half(int colour) => colour >> 1 & 0x7F7F7F;
}
