namespace Orvane.Desktop;

/// <summary>What one quality level spends on the 3D picture.</summary>
/// <param name="MostRows">A higher window gets the picture drawn this high and enlarged.</param>
/// <param name="PixelError">How many pixels a simplified mesh may stray from its original.</param>
/// <param name="DetailRange">Up to this distance grass and other small things are drawn.</param>
/// <param name="Grain">Surfaces get a fine unevenness.</param>
/// <param name="PixelLight">Light is worked out for every pixel in place of every corner.</param>
/// <param name="ShadowSize">The side of the sun's shadow map; 0 leaves only a dark spot under figures.</param>
/// <param name="ShadowRange">Half the side of the square of ground that gets shadows, in metres.</param>
internal sealed record QualityProfile(
    int MostRows,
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
        new(480, 1.6f, 0f, Grain: false, PixelLight: false, ShadowSize: 0, ShadowTaps: 0, ShadowRange: 0f, Samples: 1),
        new(900, 1.5f, 0f, Grain: true, PixelLight: false, ShadowSize: 0, ShadowTaps: 0, ShadowRange: 0f, Samples: 1),
        new(
            1080,
            1.3f,
            18f,
            Grain: true,
            PixelLight: false,
            ShadowSize: 1024,
            ShadowTaps: 1,
            ShadowRange: 14f,
            Samples: 1
        )
        {
            SparesCrowds = true,
        },
        new(
            1440,
            0.4f,
            40f,
            Grain: true,
            PixelLight: true,
            ShadowSize: 2048,
            ShadowTaps: 4,
            ShadowRange: 16f,
            Samples: 4
        ),
        new(
            2160,
            0.05f,
            120f,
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
    /// The picture is drawn so much larger than the window and then reduced, which also calms gleams and grass.
    /// </summary>
    public float Oversize { get; private init; } = 1;

    /// <summary>Without a graphics card, many figures are drawn more coarsely than a few.</summary>
    public bool SparesCrowds { get; private init; }

    /// <summary>
    /// Multisampling reads values outside a triangle's edge, which shows as coloured specks unless they are centred.
    /// </summary>
    public string Defines =>
        $"#define SHADOW_TAPS {ShadowTaps}\n#define CENTRED {(Samples > 1 ? "centroid" : "")}\n"
        + (PixelLight ? "#define PIXEL_LIGHT\n" : "");

    /// <summary>Bloom comes and goes with the shadows; the shaders count on that.</summary>
    public bool Blooms => ShadowTaps > 0;

    /// <summary>The side of one texel of the shadow map, in metres.</summary>
    public float ShadowTexel => ShadowRange * 2 / ShadowSize;

    /// <summary>How many metres a mesh may stray from its original where it only casts a shadow.</summary>
    public float ShadowError => ShadowTexel * (PixelLight ? 2 : 4);

    public static QualityProfile Of(int level) => Levels[level];
}
