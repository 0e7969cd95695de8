using System.Collections.Frozen;
using System.Globalization;
using System.Xml.Linq;

namespace Orvane.Engine;

public sealed record TextStyle(float Size, FontFace Face, Colour Colour, float Outline, float Shadow);

/// <summary>
/// The look of a button: a sprite for each state (none where the state has no picture of its own) and its caption.
/// </summary>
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

/// <summary>The inset is left, top, right, bottom.</summary>
public sealed record GaugeStyle(string Back, string Fill, Vector4 Inset);

/// <summary>Scale and alpha are "from to"; a motion that leaves one of them alone has 1 1 there.</summary>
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
/// The colours, text styles, button looks and motions of content/theme.xml, which is built into the engine.
/// </summary>
public static class Theme
{
    private static readonly XElement File = Load();

    public static FrozenDictionary<string, Colour> Colours { get; } =
        Table("colour", entry => Colour.Parse(Text(entry, "value")!));

    public static FrozenDictionary<string, TextStyle> Texts { get; } = Table("text", ReadText);

    public static FrozenDictionary<string, ButtonStyle> Buttons { get; } = Table("button", ReadButton);

    public static FrozenDictionary<string, GaugeStyle> Gauges { get; } = Table("gauge", ReadGauge);

    public static FrozenDictionary<string, MotionStyle> Motions { get; } = Table("motion", ReadMotion);

    /// <summary>The font size of the caption on a button of this height.</summary>
    public static float CaptionSize(float buttonHeight)
    {
        var steps = File.Descendants("height").ToArray();
        return Number(steps.LastOrDefault(step => Number(step, "value") <= buttonHeight) ?? steps[0], "size");
    }

    private static XElement Load()
    {
        using var stream = typeof(Theme).Assembly.GetManifestResourceStream("theme.xml")!;
        return XElement.Load(stream, LoadOptions.SetLineInfo);
    }

    private static FrozenDictionary<string, T> Table<T>(string element, Func<XElement, T> read) =>
        File.Descendants(element)
            .ToFrozenDictionary(
                entry => entry.Needed("name").Value,
                entry =>
                {
                    try
                    {
                        return read(entry);
                    }
                    catch (SystemException wrong)
                    {
                        throw entry.CreateError(
                            $"The {element} \"{Text(entry, "name")}\" can't be read: {wrong.Message.TrimEnd('.')}"
                        );
                    }
                }
            );

    private static TextStyle ReadText(XElement entry) =>
        new(
            Number(entry, "size"),
            new FontFace((int)Number(entry, "weight"), Text(entry, "condensed") == "true"),
            Colours[Text(entry, "colour")!],
            Number(entry, "outline"),
            Number(entry, "shadow")
        );

    private static ButtonStyle ReadButton(XElement entry)
    {
        string? sprite = Text(entry, "sprite");
        string? State(string state) => Text(entry, "states")?.Contains(state) == false ? null : $"{sprite}_{state}";
        return new ButtonStyle(
            sprite,
            State("hover"),
            State("pressed"),
            State("disabled"),
            Text(entry, "chosen"),
            new Vector2(Numbers(entry, "size", "0 0")),
            (int)Number(entry, "weight"),
            Colours[Text(entry, "colour")!],
            Colours[Text(entry, "chosenColour") ?? Text(entry, "colour")!],
            Number(entry, "shadow"),
            Numbers(entry, "press", "0 0")[1],
            Text(entry, "sound"),
            Enum.Parse<Key>(Text(entry, "key") ?? nameof(Key.None))
        );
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

    private static float[] Numbers(XElement entry, string name, string otherwise) =>
        Array.ConvertAll((Text(entry, name) ?? otherwise).Split(' '), number =>
            float.Parse(number, CultureInfo.InvariantCulture)
        );
}
