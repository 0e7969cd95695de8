namespace Orvane.Desktop;

/// <summary>What the 3D scene looks like at one level of the player's quality setting.</summary>
/// <param name="MaxRows">The most rows of pixels that are drawn. In a higher window, the picture is enlarged.</param>
/// <param name="PixelError">How many pixels a simplified mesh may differ from its original.</param>
/// <param name="DetailRange">Grass and other small things are drawn up to this distance, in metres.</param>
/// <param name="Grain">True if surfaces have a fine noise.</param>
/// <param name="PixelLight">True if light is calculated for each pixel, and not only for each corner.</param>
/// <param name="ShadowSize">Width and height of the shadow map in pixels. With 0, figures only have a dark
/// spot.</param>
/// <param name="ShadowTaps">How often a pixel reads the shadow map. More makes the edges of shadows softer.</param>
/// <param name="ShadowRange">Half the side of the square of ground that has shadows, in metres.</param>
/// <param name="Samples">Samples for each pixel. More than 1 smooths edges.</param>
internal sealed record QualityProfile(
    int MaxRows,
    float PixelError,
    float DetailRange,
    bool Grain,
    bool PixelLight,
    int ShadowSize,
    int ShadowTaps,
    float ShadowRange,
    int Samples
)
{
    private static readonly QualityProfile[] Levels =
    [
        new(
            MaxRows: 480,
            PixelError: 1.6f,
            DetailRange: 0f,
            Grain: false,
            PixelLight: false,
            ShadowSize: 0,
            ShadowTaps: 0,
            ShadowRange: 0f,
            Samples: 1
        ),
        new(
            MaxRows: 900,
            PixelError: 1.5f,
            DetailRange: 0f,
            Grain: true,
            PixelLight: false,
            ShadowSize: 0,
            ShadowTaps: 0,
            ShadowRange: 0f,
            Samples: 1
        ),
        new(
            MaxRows: 1080,
            PixelError: 1.3f,
            DetailRange: 18f,
            Grain: true,
            PixelLight: false,
            ShadowSize: 1024,
            ShadowTaps: 1,
            ShadowRange: 14f,
            Samples: 1
        )
        {
            SimplifiesCrowds = true,
        },
        new(
            MaxRows: 1440,
            PixelError: 0.4f,
            DetailRange: 40f,
            Grain: true,
            PixelLight: true,
            ShadowSize: 2048,
            ShadowTaps: 4,
            ShadowRange: 16f,
            Samples: 4
        ),
        new(
            MaxRows: 2160,
            PixelError: 0.05f,
            DetailRange: 120f,
            Grain: true,
            PixelLight: true,
            ShadowSize: 4096,
            ShadowTaps: 4,
            ShadowRange: 28f,
            Samples: 4
        )
        {
            Oversize = 1.5f,
        },
    ];

    /// <summary>
    /// Size at which the picture is drawn, compared with the window. It is then shrunk, so that bright points and grass
    /// flicker less.
    /// </summary>
    public float Oversize { get; private init; } = 1;

    /// <summary>
    /// True if figures are drawn more coarsely while there are many, on computers without a graphics card.
    /// </summary>
    public bool SimplifiesCrowds { get; private init; }

    /// <summary>
    /// Macros for the shaders. With several samples, a shader can get colours from outside a triangle, which would be
    /// visible as bright dots at its edge. "centroid" prevents that.
    /// </summary>
    public string Defines
    {
        get
        {
            string interpolation = Samples > 1 ? "centroid" : "";
            string pixelLight = PixelLight ? "#define PIXEL_LIGHT\n" : "";
            return $"#define SHADOW_TAPS {ShadowTaps}\n#define CENTRED {interpolation}\n{pixelLight}";
        }
    }

    /// <summary>True if bright things glow. The shaders expect that this is so exactly if there are shadows.</summary>
    public bool HasBloom => ShadowTaps > 0;

    /// <summary>Width of a pixel of the shadow map on the ground, in metres.</summary>
    public float ShadowPixelSize => ShadowRange * 2 / ShadowSize;

    /// <summary>How many metres a simplified mesh may differ from its original if only its shadow is visible.</summary>
    public float ShadowError => ShadowPixelSize * (PixelLight ? 2 : 4);

    /// <param name="level">From 0, which is the fastest, to 4, which is the most beautiful.</param>
    public static QualityProfile Of(int level) => Levels[level];
}
