using System.Runtime;
using Orvane.App;
using Orvane.Desktop;

// Full collections run beside the frames, never in place of one.
GCSettings.LatencyMode = GCLatencyMode.SustainedLowLatency;

try
{
    if (Options.Read(args) is not { } options)
    {
        Console.WriteLine(Options.Usage);
        return 0;
    }

    if (options.Order != null)
    {
        Console.WriteLine(Orvane.Service.ServiceCommands.Send(options.ServiceFolder, options.Order));
        return 0;
    }

    if (WindowSystem.UnavailableReason is { } obstacle)
    {
        Console.Error.WriteLine(obstacle);
        return WindowSystem.Unavailable;
    }

    if (options.Figures != null)
        return Showroom.Draw(options, options.Figures);
    return options.Gallery == null ? GameRun.Play(options) : Gallery.Draw(options, options.Gallery);
}
catch (FormatException wrong)
{
    Console.Error.WriteLine($"{wrong.Message}\n\n{Options.Usage}");
    return 2;
}
catch (Exception failure)
    when (failure is IOException or UnauthorizedAccessException or InvalidDataException or NotSupportedException)
{
    Console.Error.WriteLine($"Orvane can't go on: {failure.Message}");
    return 1;
}
