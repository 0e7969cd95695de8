using System.Collections.Frozen;
using System.Globalization;
using System.Xml.Linq;

namespace Orvane.Engine;

public sealed record TextStyle(float Size, FontFace Face, Colour Colour, float Outline, float Shadow);

/// <summary>
/// The look, sound and key of a button. There is a sprite for each state, or null if a state has none of its own.
/// </summary>
/// <param name="Sprite">The sprite of the normal state.</param>
/// <param name="Hover">The sprite while the mouse is on the button.</param>
/// <param name="Pressed">The sprite while the button is pressed.</param>
/// <param name="Disabled">The sprite while the button is disabled.</param>
/// <param name="Chosen">The sprite while the button is chosen, such as the open tab.</param>
/// <param name="Size">The size, unless the layout says another.</param>
/// <param name="Weight">The font weight of the caption.</param>
/// <param name="Colour">The colour of the caption.</param>
/// <param name="ChosenColour">The colour of the caption while the button is chosen.</param>
/// <param name="Shadow">The shadow of the caption.</param>
/// <param name="Sink">How far the caption moves down while the button is pressed.</param>
/// <param name="Sound">The sound of a click.</param>
/// <param name="Key">The key that clicks the button.</param>
public sealed record ButtonStyle(
    string? Sprite,
    string? Hover,
    string? Pressed,
    string? Disabled,
    string? Chosen,
    Vector2 Size,
    int Weight,
    Colour Colour,
    Colour ChosenColour,
    float Shadow,
    float Sink,
    string? Sound,
    Key Key
);

/// <summary>The look of a progress bar.</summary>
/// <param name="Back">The sprite behind the bar.</param>
/// <param name="Fill">The sprite of the bar.</param>
/// <param name="Inset">The distances of the bar from the edges: left, top, right, bottom.</param>
public sealed record GaugeStyle(string Back, string Fill, Vector4 Inset);

/// <summary>An animation of widgets, such as the opening of a window.</summary>
/// <param name="Ease">How the speed changes during the animation.</param>
/// <param name="Scale">The scale at the start (X) and at the end (Y).</param>
/// <param name="Alpha">The alpha at the start (X) and at the end (Y).</param>
/// <param name="Distance">How far the widget moves.</param>
/// <param name="Stagger">Seconds by which each widget of a group starts later than the one before it.</param>
/// <param name="Sound">The sound at the start.</param>
public sealed record MotionStyle(
    float Seconds,
    Ease Ease,
    Vector2 Scale,
    Vector2 Alpha,
    float Distance,
    float Stagger,
    string? Sound
);

/// <summary>
/// The colours, text styles, button styles and animations of the game. They are in content/theme.xml, which is built
/// into the engine. Each table is indexed by name.
/// </summary>
public static class Theme
{
    private static readonly XElement File = Load();

    public static FrozenDictionary<string, Colour> Colours { get; } =
        ReadTable("colour", entry => Colour.Parse(Text(entry, "value")!));

    public static FrozenDictionary<string, TextStyle> Texts { get; } = ReadTable("text", ReadText);

    public static FrozenDictionary<string, ButtonStyle> Buttons { get; } = ReadTable("button", ReadButton);

    public static FrozenDictionary<string, GaugeStyle> Gauges { get; } = ReadTable("gauge", ReadGauge);

    public static FrozenDictionary<string, MotionStyle> Motions { get; } = ReadTable("motion", ReadMotion);

    /// <summary>Returns the font size for the caption of a button, which depends on the button's height.</summary>
    public static float CaptionSize(float buttonHeight)
    {
        // The entries are sorted by height. The last one that is not higher than the button counts.
        var entries = File.Descendants("height").ToArray();
        var entry = entries.LastOrDefault(entry => Number(entry, "value") <= buttonHeight) ?? entries[0];
        return Number(entry, "size");
    }

    private static XElement Load()
    {
        using var stream = typeof(Theme).Assembly.GetManifestResourceStream("theme.xml")!;
        return XElement.Load(stream, LoadOptions.SetLineInfo);
    }

    /// <summary>Reads all elements with a certain name, and says which one is wrong if that fails.</summary>
    private static FrozenDictionary<string, T> ReadTable<T>(string element, Func<XElement, T> read)
    {
        return File.Descendants(element).ToFrozenDictionary(entry => entry.Needed("name").Value, ReadEntry);

        T ReadEntry(XElement entry)
        {
            try
            {
                return read(entry);
            }
            catch (SystemException failure)
            {
                throw entry.CreateError(
                    $"The {element} \"{Text(entry, "name")}\" can't be read: {failure.Message.TrimEnd('.')}"
                );
            }
        }
    }

    private static TextStyle ReadText(XElement entry) =>
        new(
            Number(entry, "size"),
            new FontFace((int)Number(entry, "weight"), Text(entry, "condensed") == "true"),
            Colours[Text(entry, "colour")!],
            Number(entry, "outline"),
            Number(entry, "shadow")
        );

    /// <summary>Reads a button style. The names of its sprites consist of the base name and the state.</summary>
    private static ButtonStyle ReadButton(XElement entry)
    {
        string? sprite = Text(entry, "sprite");
        string colour = Text(entry, "colour")!;
        return new ButtonStyle(
            sprite,
            Hover: FindStateSprite("hover"),
            Pressed: FindStateSprite("pressed"),
            Disabled: FindStateSprite("disabled"),
            Chosen: Text(entry, "chosen"),
            Size: new Vector2(Numbers(entry, "size", "0 0")),
            Weight: (int)Number(entry, "weight"),
            Colour: Colours[colour],
            ChosenColour: Colours[Text(entry, "chosenColour") ?? colour],
            Shadow: Number(entry, "shadow"),
            Sink: Numbers(entry, "press", "0 0")[1],
            Sound: Text(entry, "sound"),
            Key: Enum.Parse<Key>(Text(entry, "key") ?? nameof(Key.None))
        );

        // Without the attribute "states", there is a sprite for every state.
        string? FindStateSprite(string state)
        {
            string? states = Text(entry, "states");
            return states == null || states.Contains(state) ? $"{sprite}_{state}" : null;
        }
    }

    private static GaugeStyle ReadGauge(XElement entry) =>
        new(Text(entry, "back")!, Text(entry, "fill")!, new Vector4(Numbers(entry, "inset", "0 0 0 0")));

    private static MotionStyle ReadMotion(XElement entry) =>
        new(
            Number(entry, "seconds"),
            Enum.Parse<Ease>(Text(entry, "ease")!, ignoreCase: true),
            new Vector2(Numbers(entry, "scale", "1 1")),
            new Vector2(Numbers(entry, "alpha", "1 1")),
            Number(entry, "distance"),
            Number(entry, "stagger"),
            Text(entry, "sound")
        );

    private static string? Text(XElement entry, string name) => entry.Attribute(name)?.Value;

    private static float Number(XElement entry, string name) => Numbers(entry, name, "0")[0];

    /// <summary>
    /// Reads numbers that are separated by spaces. Uses the default text if the attribute is missing.
    /// </summary>
    private static float[] Numbers(XElement entry, string name, string defaultText) =>
        Array.ConvertAll((Text(entry, name) ?? defaultText).Split(' '), number =>
            float.Parse(number, CultureInfo.InvariantCulture)
        );
}
