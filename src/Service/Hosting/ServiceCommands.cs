using System.ComponentModel;
using System.Net;
using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks a method as a command for the running service. For example, <c>static string? Raise(LocalService service,
/// Account nickname, int level)</c> is the command "raise NICKNAME LEVEL". The words of a command become texts,
/// numbers, enum values, or the account with that nickname. The method returns the answer, or null if the words make no
/// sense.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ServiceCommandAttribute(string help) : Attribute
{
    public string Help => help;
}

/// <summary>
/// Sends commands to the running service, and carries them out there. Developers use them to see how the game reacts.
/// </summary>
public static class ServiceCommands
{
    /// <summary>The answer of commands that have nothing else to tell.</summary>
    public const string Done = "Done.";

    private static readonly Dictionary<string, (MethodInfo Method, ServiceCommandAttribute Mark)> Commands =
        AttributeScanner
            .FindMethods<ServiceCommandAttribute>()
            .ToDictionary(found => found.Method.Name.ToLowerInvariant());

    /// <summary>Sends a command to the service that runs on a data folder, and returns its answer.</summary>
    /// <exception cref="FormatException">The service does not know the command.</exception>
    /// <exception cref="IOException">No service runs on the folder, or the command has failed.</exception>
    public static string Send(string dataFolder, string command) =>
        Send(dataFolder, ServiceProcess.ReadPorts(dataFolder).Web, command);

    /// <summary>Sends a command to the service with a certain web port, and returns its answer.</summary>
    public static string Send(string dataFolder, int port, string command)
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        using var request = new HttpRequestMessage(
            HttpMethod.Post,
            $"http://{LocalService.Host}:{port}{WebServer.CommandPath}?words={Uri.EscapeDataString(command)}"
        );
        request.Headers.Add(WebServer.FolderHeader, Uri.EscapeDataString(Path.GetFullPath(dataFolder)));
        try
        {
            using var response = http.Send(request);
            using var reader = new StreamReader(response.Content.ReadAsStream());
            string answer = reader.ReadToEnd();
            return response.StatusCode switch
            {
                HttpStatusCode.OK => answer,
                HttpStatusCode.BadRequest => throw new FormatException($"The service knows no command \"{command}\"."),
                HttpStatusCode.InternalServerError => throw new IOException($"The service could not do that. {answer}"),

                // The port belongs to another program by now, or to the service of another data folder.
                _ => throw NoService(),
            };
        }
        catch (HttpRequestException)
        {
            throw NoService();
        }
        catch (TaskCanceledException)
        {
            throw new IOException(
                $"The service in {dataFolder} has not answered for {http.Timeout.TotalSeconds} seconds."
            );
        }

        IOException NoService() => new($"No service runs in {dataFolder}. Start the game first.");
    }

    /// <summary>
    /// Carries out a command in a transaction, and returns its answer. Returns null if there is no such command, or its
    /// words make no sense. Only for the service thread.
    /// </summary>
    public static string? Execute(LocalService service, string command)
    {
        string[] words = command.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (words.Length == 0 || !Commands.TryGetValue(words[0], out var found))
            return null;

        var parameters = GetParametersForWords(found.Method);

        // Several words can be one argument, such as a chat line. There can be fewer arguments than parameters.
        string[]? arguments = MatchArguments(words[1..], parameters);
        if (arguments == null)
            return null;

        object?[] parsedArguments =
        [
            .. arguments.Zip(parameters, (word, parameter) => Parse(service, word, parameter.ParameterType)),
        ];

        // Parse has returned null for each invalid argument. Only a nickname that nobody has gets an answer.
        int firstInvalid = Array.IndexOf(parsedArguments, null);
        if (firstInvalid >= 0)
            return AnswerInvalid(arguments[firstInvalid], parameters[firstInvalid]);

        // The parameters without an argument get their default values.
        var defaultValues = parameters[arguments.Length..].Select(parameter => parameter.DefaultValue);
        return Call(found.Method, service, [service, .. parsedArguments, .. defaultValues]);
    }

    /// <summary>
    /// Returns the answer to a command with an invalid argument: null, except for a nickname that nobody has.
    /// </summary>
    private static string? AnswerInvalid(string argument, ParameterInfo parameter)
    {
        bool isNickname = parameter.ParameterType == typeof(Account);
        return isNickname ? $"Nobody is called {argument}." : null;
    }

    /// <summary>
    /// Calls the method of a command in a transaction, and returns its answer or the reason of a refusal.
    /// </summary>
    private static string? Call(MethodInfo method, LocalService service, object?[] arguments)
    {
        try
        {
            return service.Db.InTransaction(() =>
                (string?)method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, arguments, null)
            );
        }
        catch (Refusal refusal)
        {
            return refusal.Message;
        }
    }

    /// <summary>
    /// Returns the parameters that a command's words are for: all but the first, which is the service.
    /// </summary>
    private static ParameterInfo[] GetParametersForWords(MethodInfo method) => method.GetParameters()[1..];

    /// <summary>
    /// Returns one argument for each parameter. Only optional parameters at the end can be without one. If the last
    /// parameter is a text, it gets all remaining words. Returns null if there are too many or too few words.
    /// </summary>
    private static string[]? MatchArguments(string[] words, ParameterInfo[] parameters)
    {
        bool endsWithText = parameters.Length > 0 && parameters[^1].ParameterType == typeof(string);
        if (endsWithText && words.Length > parameters.Length)
        {
            int lastIndex = parameters.Length - 1;
            words = [.. words[..lastIndex], string.Join(' ', words[lastIndex..])];
        }

        int requiredCount = parameters.Count(parameter => !parameter.IsOptional);
        return words.Length >= requiredCount && words.Length <= parameters.Length ? words : null;
    }

    /// <summary>Lists all commands with their arguments. Optional ones are in brackets.</summary>
    [ServiceCommand("lists the commands")]
    private static string Help(LocalService service)
    {
        var commands = Commands.OrderBy(command => command.Key, StringComparer.Ordinal);
        return string.Join(
            '\n',
            commands.Select(command => Describe(command.Key, command.Value.Method, command.Value.Mark.Help))
        );
    }

    private static string Describe(string name, MethodInfo method, string help)
    {
        var arguments = GetParametersForWords(method)
            .Select(parameter => parameter.IsOptional ? $" [{parameter.Name}]" : $" {parameter.Name}");
        string usage = name + string.Concat(arguments).ToUpperInvariant();
        return $"{usage, -24} {help}";
    }

    /// <summary>Converts a word to the type of a parameter. Returns null if that is not possible.</summary>
    private static object? Parse(LocalService service, string word, Type type)
    {
        if (type == typeof(Account))
            return Account.FindByNickname(service.Db, word);
        try
        {
            return TypeDescriptor.GetConverter(type).ConvertFromInvariantString(word);
        }
        catch (Exception exception) when (exception is ArgumentException or FormatException)
        {
            return null;
        }
    }
}
